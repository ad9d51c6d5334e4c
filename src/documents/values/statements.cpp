#include "documents/values/statements.h"

#include "blocks/InterestBlock.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "definitions/needs.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "modules/sales/receipts.h"
#include "modules/sales/receivables.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "texts/ReportWords.h"
#include "values/Country.h"
#include "values/InvoiceKind.h"
#include "values/OpenInvoiceChoice.h"

#include <set>

m4val Statement::inItsCurrency(const m4val &amount, const tLongDate &day) const {
  return currency.empty() || amount.isBlank() ? amount : DivideByRate(amount, GetExchangeRate(currency, day));
}

void Statement::askForNothing() {
  asks = false;
  interest = m4val::blank();
  for (StatementEntry &entry : entries) entry.change = m4val::blank();
}

namespace {

// Converts an amount of an invoice or receipt to the currency of the statement.
template <class T> m4val Converted(const m4val &amount, const T &document, const Statement &statement) {
  if (amount.isBlank() || document.CurncyCode == statement.currency) return amount;
  return statement.inItsCurrency(MultiplyByRate(amount, document.ExchRate), document.TransDate);
}

StatementEntry EntryOf(const InvoiceVc &invoice) {
  return {invoice.InvType, invoice.SerNr, invoice.InvDate, invoice.PayDate, invoice.Comment, invoice.OurContact};
}

void AddToAgeing(Ageing &ageing, const OpenInvVc &open, const m4val &amount) {
  const int late = DateDiffDays(Today(), open.DueDate);
  ageing.total += amount;
  (late <= 0    ? ageing.notDue
   : late <= 15 ? ageing.upTo15
   : late <= 30 ? ageing.upTo30
   : late <= 60 ? ageing.upTo60
                : ageing.beyond) += amount;
}

m4val Converted(const MoneyOnAccount &money, const Statement &statement) {
  return money.currency == statement.currency ? money.amount : statement.inItsCurrency(money.home, Today());
}

void AddMoneyOnAccount(Ageing &ageing, const m4val &amount) {
  ageing.total -= amount;
  ageing.notDue -= amount;
}

// ---- open invoices --------------------------------------------------------------------------------------------------

int InterestDays(const OpenInvVc &open, const OpenInvoicesAsked &asked) {
  int late = DateDiffDays(Today(), open.DueDate);
  if (!asked.interestFrom.empty()) late = std::min(late, DateDiffDays(Today(), asked.interestFrom));
  // In Denmark, there is interest only if the user has entered its first day.
  if (GetCountryCode() == Country::denmark) return asked.interestFrom.empty() ? 0 : late;
  return open.InvType == InvoiceKind::credit || open.InvType == InvoiceKind::interest ? 0 : late;
}

m4val InterestOn(const m4val &amount, int days) {
  return days > 0 && amount > 0 ? M4ValRound(amount * Settings<InterestBlock>().InterestPrc * days / 36500, 2)
                                : m4val::blank();
}

bool IsAsked(const InvoiceVc &invoice, const StatementEntry &entry, const OpenInvoicesAsked &asked) {
  if (invoice.InvType == InvoiceKind::credit && !asked.withCreditNotes) return false;
  if (!MatchObjectList(asked.objects, invoice.Objects)) return false;
  return asked.choice == OpenInvoiceChoice::all ||
         (asked.choice == OpenInvoiceChoice::overdueOnly && (entry.isOverdue() || entry.balance < 0));
}

StatementEntry EntryOf(const MoneyOnAccount &money, const m4val &converted, const Statement &statement,
                       const OpenInvoicesAsked &asked) {
  StatementEntry entry{.kind = StatementKind::onAccount};
  entry.comment = GetLangText(texts::ReportWords::OnAccount);
  entry.currency = asked.inInvoiceCurrency ? money.currency : statement.currency;
  entry.balance = asked.inInvoiceCurrency ? -money.amount : -converted;
  return entry;
}

} // namespace

bool OpenInvoicesAsked::wantsPaper(const Statement &statement) const {
  const bool isUnpaid = std::ranges::any_of(statement.entries, [](const auto &entry) { return entry.balance > 0; });
  return wants(statement) && isUnpaid && (choice != OpenInvoiceChoice::overdueOnly || statement.total > 0);
}

Statement OpenInvoicesOf(const CustVc &customer, const OpenInvoicesAsked &asked) {
  Statement statement{.customer = customer, .currency = asked.inInvoiceCurrency ? customer.CurncyCode : Str<5>()};
  for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code).breakable()) {
    const auto invoice = Find<InvoiceVc>(open->InvNr);
    const m4val amount = Converted(open->OpenVal, *invoice, statement);
    AddToAgeing(statement.ageing, *open, amount);

    StatementEntry entry = EntryOf(*invoice);
    entry.kind = InvoiceKind::invoice, entry.number = open->InvNr, entry.due = open->DueDate;
    entry.daysLeft = DateDiffDays(open->DueDate, Today());
    entry.reminders = invoice->ReminderNr;
    entry.balance = asked.inInvoiceCurrency ? open->OpenVal : amount;
    if (!IsAsked(*invoice, entry, asked)) continue;

    const m4val ownInterest = InterestOn(open->OpenVal, InterestDays(*open, asked));
    const m4val interest = Converted(ownInterest, *invoice, statement);
    entry.currency = asked.inInvoiceCurrency ? open->CurncyCode : statement.currency;
    entry.change = asked.inInvoiceCurrency ? ownInterest : interest;
    statement.entries.push_back(entry);

    statement.total += amount;
    statement.interest += interest;
    (entry.isOverdue() ? statement.overdue : statement.notOverdue) += amount;
    (entry.isOverdue() ? statement.overdueCount : statement.notOverdueCount)++;
  }
  // The user can ask for overdue invoices only. If the customer has none, the statement stays empty, even if the
  // company owes him money.
  if (asked.choice == OpenInvoiceChoice::overdueOnly && statement.overdueCount == 0)
    statement = {.customer = customer, .currency = statement.currency, .ageing = statement.ageing};
  // Money that the customer has paid in advance (on account) is only listed if the statement also has invoices. It has
  // no objects, such as a department, so it is not listed if the user has chosen objects.
  const bool isListed = !statement.entries.empty() && asked.objects.empty();
  for (const MoneyOnAccount &money : MoneyOnAccountOf(customer.Code)) {
    const m4val amount = Converted(money, statement);
    AddMoneyOnAccount(statement.ageing, amount);
    if (!isListed) continue;
    statement.entries.push_back(EntryOf(money, amount, statement, asked));
    statement.total -= amount;
    statement.notOverdue -= amount;
  }
  return statement;
}

// ---- a period -------------------------------------------------------------------------------------------------------

namespace {

StatementEntry InvoiceEntry(const InvoiceVc &invoice, const Statement &statement) {
  StatementEntry entry = EntryOf(invoice);
  entry.change = Converted(invoice.Total, invoice, statement);
  if (invoice.InvType == InvoiceKind::cash || invoice.InvType == InvoiceKind::credit) entry.due = {};
  if (invoice.InvType != InvoiceKind::credit) return entry;
  entry.change = -entry.change;
  if (Find<InvoiceVc>(invoice.CredInv)->InvType == InvoiceKind::cash) entry.kind = StatementKind::creditOfCashInvoice;
  return entry;
}

// The payment of an invoice is converted at the exchange rate of the invoice, so that a paid invoice leaves no balance.
StatementEntry ReceiptEntry(const CustHistVc &history, ReceiptEntries receipts, const Statement &statement) {
  const auto receipt = Find<ReceiptVc>(history.DocNr);
  StatementEntry entry{StatementKind::payment, history.DocNr, history.TransDate, {}, receipt->Comment};
  for (const ReceiptVc::Row &row : receipt.rows()) {
    if (!Counts(row) || row.CustCode != history.CustCode) continue;
    if (receipts == ReceiptEntries::byInvoice && row.InvNr != history.IVNr) continue;
    const auto invoice = receipt->CurncyCode == statement.currency ? Record<InvoiceVc>() : Find<InvoiceVc>(row.InvNr);
    entry.change -= invoice ? Converted(row.RecVal, *invoice, statement) : Converted(row.RecVal, *receipt, statement);
  }
  return entry;
}

// Cash invoices and their credit notes were paid at once, so they do not change the customer's balance.
bool ChangesBalance(const StatementEntry &entry) {
  return entry.kind != InvoiceKind::cash && entry.kind != StatementKind::creditOfCashInvoice;
}

} // namespace

// Works out the whole history of the customer, from the first entry on. The entries before the period only give the
// opening balance. So it is equal to the closing balance of the statement for the period before.
Statement MovementsOf(const CustVc &customer, const tLongDate &first, const tLongDate &last, ReceiptEntries receipts) {
  Statement statement{.customer = customer, .currency = customer.CurncyCode, .opening = 0};
  // The receipts that are already in the statement. A receipt must not be listed twice, but the customer's history can
  // have several entries for it: one for each invoice and day of payment.
  std::set<std::pair<std::int32_t, std::int32_t>> paid;
  for (auto &history : Walk(CustHistVc::By::CustTransKey, customer.Code).within(tLongDate(), last).breakable()) {
    const bool isReceipt = history->EntryKind == HistoryEntry::receipt;
    if (isReceipt && !paid.emplace(history->DocNr, receipts == ReceiptEntries::whole ? 0 : history->IVNr).second)
      continue;
    const auto invoice = isReceipt ? Record<InvoiceVc>() : Find<InvoiceVc>(history->DocNr);
    if (!isReceipt && !invoice) continue;
    StatementEntry entry = isReceipt ? ReceiptEntry(*history, receipts, statement) : InvoiceEntry(*invoice, statement);
    if (entry.change.isBlank()) continue;

    if (ChangesBalance(entry)) statement.total += entry.change;
    entry.currency = statement.currency;
    entry.balance = statement.total;
    if (history->TransDate < first)
      statement.opening = statement.total;
    else
      statement.entries.push_back(entry);
  }
  for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code).breakable())
    AddToAgeing(statement.ageing, *open, Converted(open->OpenVal, *Find<InvoiceVc>(open->InvNr), statement));
  for (const MoneyOnAccount &money : MoneyOnAccountOf(customer.Code))
    AddMoneyOnAccount(statement.ageing, Converted(money, statement));
  return statement;
}
