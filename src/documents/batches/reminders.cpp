// Jobs that print what customers owe: reminders of single invoices, and statements. The number of reminders in the
// invoice goes up only after the reminder has been printed.
#include "core/namelist.h"
#include "core/userbreak.h"
#include "database/records/needs.h"
#include "definitions/needs.h"
#include "documents/door.h"
#include "documents/forms/job.h"
#include "documents/marks.h"
#include "documents/values/documents.h"
#include "documents/values/statements.h"
#include "lists/documents.h"
#include "messages/Sales.h"
#include "modules/sales/setoff.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "values/Country.h"
#include "values/OpenInvoiceChoice.h"

#include <map>

namespace {

bool IsToBeReminded(const OpenInvVc &open, const RcVc &spec) {
  const std::string_view customerAsked = spec.SelText2, category = spec.SelText3;
  const int leastDaysOverdue = std::max(spec.SerFrom, 1), remindersSoFar = spec.SerTo;
  if (open.OpenVal < 0 || DateDiffDays(Today(), open.DueDate) < leastDaysOverdue) return false;
  if (!customerAsked.empty() && PStrCompare(open.CustCode, customerAsked) != 0) return false;
  if (const auto customer = Find<CustVc>(open.CustCode))
    if (!customer->RemindFlag || !IsOfCategory(*customer, category)) return false;
  if (remindersSoFar == -1) return true;
  const auto invoice = Find<InvoiceVc>(open.InvNr);
  return !invoice || std::max(invoice->ReminderNr, 0) == remindersSoFar;
}

// Prints a reminder for each overdue invoice that the user has chosen.
void BatchPrintReminders(const RcVc &spec) {
  const bool counts = spec.Opt2;
  std::map<std::string, MoneyHere> late; // by the customer's code
  for (auto &open : Walk<OpenInvVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    if (!IsToBeReminded(*open, spec)) continue;
    const auto [customer, isNew] = late.try_emplace(open->CustCode.str());
    if (isNew) customer->second = MoneyForOverdue(open->CustCode);
    // No reminder for a customer whose advance payments or credit notes cover all his overdue invoices.
    if (customer->second == MoneyHere::all) continue;
    if (!DocPrintJob(*ReminderDocument(*open, counts))) return;
    if (counts) MarkWhenPrinted(PrintMark::reminder, open->InvNr);
  }
  // Names the customers whose earlier payments or credit notes have to be set off against their overdue invoices.
  NameList toSetOff;
  for (const auto &[customer, money] : late)
    if (money != MoneyHere::none) toSetOff.add(customer);
  if (!toSetOff.empty() && !userBreak) ShowErrorMessage(msg::MoneyToSetOff, toSetOff.text());
}

void BatchPrintCustomerStatements(const RcVc &spec) {
  const bool counts = spec.Opt3;
  OpenInvoicesAsked asked(spec);
  asked.withCreditNotes = spec.Opt5;
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (customer->RemindFlag != 1 || !IsOfCategory(*customer, spec.SelText3)) continue;
    Statement statement = OpenInvoicesOf(*customer, asked);
    if (!asked.wantsPaper(statement)) continue;
    if (MoneyForOverdue(customer->Code) == MoneyHere::all) {
      if (asked.choice == OpenInvoiceChoice::overdueOnly) continue;
      statement.askForNothing();
    }
    std::vector<std::int32_t> reminded;
    for (StatementEntry &entry : statement.entries)
      if (counts && statement.asks && entry.isOverdue()) {
        entry.reminders = std::max(entry.reminders, 0) + 1;
        reminded.push_back(entry.number);
      }
    if (!DocPrintJob(*StatementDocument(DocType::customerStatement, statement))) return;
    for (const std::int32_t invoice : reminded) MarkWhenPrinted(PrintMark::statement, invoice);
  }
}

void BatchPrintPaymentStatements(const RcVc &spec) {
  const bool onlyWhenOwing = spec.Opt2;
  const auto receipts = spec.RepVariant == 0 ? ReceiptEntries::byInvoice : ReceiptEntries::whole;
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!IsOfCategory(*customer, spec.SelText3)) continue;
    const Statement statement = MovementsOf(*customer, spec.sStartDate, spec.sEndDate, receipts);
    if (onlyWhenOwing && statement.ageing.total.isZero()) continue;
    if (!DocPrintJob(*StatementDocument(DocType::paymentStatement, statement))) return;
  }
}

void ProposeStatements(RcVc &spec) {
  spec.Opt2 = spec.Opt5 = 1;
  if (GetCountryCode() != Country::iceland) spec.Opt1 = 2, spec.Opt3 = 1;
}

} // namespace

std::span<const Run> ReminderBatches() {
  static const Run runs[] = {
      {.number = DocType::reminder, .body = BatchPrintReminders, .propose = [](RcVc &spec) { spec.Opt2 = 1; }},
      {.number = DocType::customerStatement, .body = BatchPrintCustomerStatements, .propose = ProposeStatements},
      {.number = DocType::paymentStatement,
       .body = BatchPrintPaymentStatements,
       .propose = [](RcVc &spec) { spec.RepVariant = 1; }},
  };
  return runs;
}
