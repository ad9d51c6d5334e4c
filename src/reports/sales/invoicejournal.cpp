// Report 1: the invoices of the period, one line for each, or each in full, with totals by currency.
#include "texts/InvoiceJournal.h"
#include "ledger/books/objects.h"
#include "modules/sales/statistics.h"
#include "registers/CustVc.h"
#include "registers/ObjectVc.h"
#include "reports/codetotals.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/wholedocument.h"

#include <algorithm>

using namespace texts::InvoiceJournal;

namespace {

// Walks invoices by transaction date, or by number if a range is given, and lets IsListed filter
// them. What passes is added to the totals of its currency and printed, in full for the detailed
// variant and otherwise on one line. RepVariant is compared with these values by position, so
// their order must stay.
enum Variant { overview, detailed, withoutVAT, missingTransactions };
constexpr int amountColumn = documentSumColumn;

// Opt4 stands for ordinary invoices and also catches any kind not named here.
bool IsKindAsked(int kind, const RcVc &spec) {
  switch (kind) {
  case InvoiceKind::cash: return spec.Opt5;
  case InvoiceKind::credit: return spec.Opt6;
  case InvoiceKind::interest: return spec.Opt7;
  default: return spec.Opt4;
  }
}

bool HasAskedObjects(const InvoiceVc &invoice, const RcVc &spec) {
  const std::string_view objects = spec.SelText4, type = spec.SelText6;
  // Asked objects take precedence: the type counts only if none are given. One object of the asked
  // type is enough, and an invoice without objects then fails.
  if (!objects.empty() || type.empty()) return MatchObjectList(objects, invoice.Objects);
  return std::ranges::any_of(ObjectsIn(invoice.Objects),
                             [&](const auto &object) { return IsAsked(Find<ObjectVc>(object)->OTCode, type); });
}

bool IsListed(const InvoiceVc &invoice, const RcVc &spec) {
  const std::string_view customer = spec.SelText2, category = spec.SelText3, orderClass = spec.SelCode1;
  // The category is read from the customer's record, not the invoice. If that record is not found,
  // the invoice is not rejected here.
  if (!category.empty())
    if (const auto found = Find<CustVc>(invoice.CustCode); found && !IsAsked(found->CustCat, category)) return false;
  // The period is tested here as well, since a walk by number does not limit the dates.
  return DateInRange(invoice.TransDate, spec.sStartDate, spec.sEndDate) && IsApprovalAsked(invoice.OKFlag, spec) &&
         IsKindAsked(invoice.InvType, spec) && IsAsked(invoice.CustCode, customer) &&
         IsAsked(invoice.OrdSelCode, orderClass) && HasAskedObjects(invoice, spec);
}

void PrintHeadings(Report &report, int variant) {
  if (variant == detailed) return PrintInvoiceHeadings(report);
  report.line().label(0, No).label(60, Date).label(120, Customer).label(300, Type).labelRight(amountColumn, Total);
  report.rule();
}

void PrintLine(Report &report, const InvoiceVc &invoice, const m4val &amount) {
  constexpr int kinds[] = {Invoice, Cash, Credit, Interest};
  // Kinds count from 1 and the array from 0, so kind 3 takes kinds[2], Credit. A kind outside 1 to
  // 4 gets 0 instead of reading beyond the array.
  const int kind = invoice.InvType >= 1 && invoice.InvType <= std::ssize(kinds) ? kinds[invoice.InvType - 1] : 0;
  auto line = report.line();
  line.at(0, invoice.SerNr, LinkOf(invoice)).at(60, invoice.InvDate).between(120, 295, invoice.Addr0).label(300, kind);
  line.right(amountColumn, amount).right(1, invoice.CurncyCode);
}

} // namespace

void InvoiceJournal(const RcVc &spec) {
  const int variant = spec.RepVariant;

  Report report(Title);
  PrintHeadings(report, variant);
  CodeTotals totals;
  const auto print = [&](const InvoiceVc &invoice) {
    if (!IsListed(invoice, spec)) return;
    // The one-line variants print the same amount that goes into the totals, so the column adds
    // up.
    const m4val amount = Signed(variant == withoutVAT ? NetSales(invoice) : invoice.Total, invoice);
    totals.add(invoice.CurncyCode, {amount});
    if (variant == detailed) return PrintInvoiceJournalEntry(report, invoice);
    PrintLine(report, invoice, amount);
    // This variant does not leave out the other invoices; it adds a remark below those without a
    // transaction.
    if (variant == missingTransactions && !Exists<TransactionVc>(SourceType::invoice, invoice.SerNr))
      report.line().skip(2).label(120, NoTransaction);
  };
  // A number range replaces the walk by date but not the period: with 100 to 200 asked, invoice
  // 150 is still dropped if its date lies outside.
  if (spec.SelText1.empty())
    for (auto &invoice : Walk(InvoiceVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable())
      print(*invoice);
  else
    for (auto &invoice : Walk<InvoiceVc>().within(ParseIntRange(spec.SelText1)).breakable()) print(*invoice);

  if (variant != detailed) report.rule();
  totals.print(report, 300, {amountColumn}, true, variant == detailed ? 5 : 3);
}
