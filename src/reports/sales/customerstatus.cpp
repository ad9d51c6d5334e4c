// Reports 66 and 170: what a user needs to decide about a customer's credit. They show the sales of the year, the
// latest invoices with their payments, and what is open, all in home currency.
#include "texts/CustomerStatus.h"
#include "definitions/language.h"
#include "ledger/money/amounts.h"
#include "ledger/records/periods.h"
#include "modules/sales/openinvoices.h"
#include "modules/sales/receivables.h"
#include "modules/sales/statistics.h"
#include "output/codelists.h"
#include "registers/CustClassTypeVc.h"
#include "registers/CustClassVc.h"
#include "registers/CustVc.h"
#include "reports/activities/activities.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/openitems.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/ReportWords.h"

using namespace texts::CustomerStatus;

namespace {

// Both reports take a customer through the same steps: IsListed decides whether to show it,
// PrintCustomer prints the head, and PrintInvoices lists invoices and returns the balance.
// CustomerStatus does this for a range of customers and adds the balances up for a closing total.
// OwnCustomerStatus does it for one customer, with the invoices optional, and can add the latest
// activities.
constexpr int amountColumn = 320;

// Opt31 is compared with the enum by position: 0 lists everyone, 1 needs an open invoice, 2 an
// overdue one. The walk stops at the first invoice that is enough. An invoice due today is not yet
// overdue.
bool IsListed(const CustVc &customer, const RcVc &spec) {
  enum { all, withOpen, withOverdue };
  if (spec.Opt31 == all) return true;
  for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code))
    if (spec.Opt31 == withOpen || open->DueDate < Today()) return true;
  return false;
}

void PrintHeadings(Report &report) {
  report.line().label(0, Customer).label(100, Name).label(290, Contact);
  report.rule();
}

// ---- the customer ---------------------------------------------------------------------------------------------------

void PrintClasses(Report &report, std::string_view list) {
  // The classes are copied because they are sorted by type first and then by code, not in the
  // order of the customer's list. For example, A of type T2, C of type T1 and B of type T1 print
  // as B, C, A.
  std::vector<CustClassVc> classes;
  for (const Str<5> &code : ParseCodeList(list))
    if (!code.empty()) classes.emplace_back(*Find<CustClassVc>(code)).Code = code;
  std::ranges::stable_sort(classes, {},
                           [](const CustClassVc &one) { return std::pair(one.CTCode.view(), one.Code.view()); });
  for (const CustClassVc &one : classes)
    report.line()
        .at(30, one.Code)
        .between(100, 285, one.Name)
        .at(290, one.CTCode)
        .between(330, 480, Find<CustClassTypeVc>(one.CTCode)->Name);
}

void PrintCustomer(Report &report, const CustVc &customer) {
  report.keepTogether(8);
  report.line()
      .at(0, customer.Code, LinkOf(customer))
      .between(100, 285, customer.Name)
      .between(290, 480, customer.Contact);
  report.goesOn(customer.Code.str() + "  " + customer.Name.str());
  PrintClasses(report, customer.Classes);
  if (!customer.Contact2.empty()) report.line().label(30, SecondContact).between(100, 480, customer.Contact2);
  if (!customer.WarnText2.empty()) report.line().label(30, Note).between(100, 480, customer.WarnText2);
  const auto [first, last] = GetFiscalYearDates(Today());
  // Without a fiscal year for today there is no period to add up, so the statistics are not asked.
  // The credit limit shares this line and is left out if blank.
  auto line = report.line();
  line.label(30, SalesYear)
      .at(100, first.empty() ? m4val() : StatisticsOfCustomer(customer.Code, first, last).sales + 0);
  if (!customer.CreditLimit.isBlank()) line.label(290, CreditLimit).at(360, customer.CreditLimit);
}

// ---- the invoices ---------------------------------------------------------------------------------------------------

// Returns the number of the invoice with which the list begins. This is the oldest open invoice or, if `paid` is 3, for
// example, the third paid invoice before it.
std::int32_t FirstToList(const CustVc &customer, int paid) {
  const auto oldestOpen = Find(OpenInvVc::By::CustCode, customer.Code);
  // Without an open invoice the search starts above all numbers and so finds the customer's latest
  // invoices. If `paid` is 0 as well, this start is returned and the list stays practically empty.
  std::int32_t first = oldestOpen ? oldestOpen->InvNr : INT32_MAX;
  while (paid > 0 && !PollUserBreak()) {
    // The search goes on below the number just found; without the -1 it would find the same
    // invoice again.
    const auto before = FindUpTo(InvoiceVc::By::CustCode, customer.Code, first - 1);
    if (!before) break;
    first = before->SerNr;
    // Invoices that are not approved are passed over without being counted. Say 120 is the oldest
    // open one, 118, 115 and 110 are paid, 112 is not approved and `paid` is 3: the count falls to
    // 2, 1, stays at 1 for 112, and reaches 0 at 110, which is returned.
    if (before->OKFlag) paid--;
  }
  return first;
}

// Prints a line for each payment, and a line for what is still open. Only the first line has the number and date of the
// invoice.
void PrintInvoice(Table &table, const InvoiceVc &invoice) {
  bool isFirst = true;
  const auto print = [&](const Table::Cell &paidOn, const m4val &amount, const m4val &daysLate) {
    // The exchange clears the flag as it is read, so whichever line comes first, a payment or the
    // open rest, carries the invoice's own data.
    if (std::exchange(isFirst, false))
      return table.line(
          {invoice.SerNr, invoice.InvDate, paidOn, amount, invoice.PayDeal, invoice.ReminderNr, daysLate});
    table.line({{}, {}, paidOn, amount, {}, {}, daysLate});
  };
  const auto printSettled = [&](const Table::Cell &on, const m4val &amount) {
    // Payments are converted at the rate of the invoice, as the open rest is below, so the lines
    // of an invoice can be compared. Zero amounts print nothing.
    if (!amount.isZero()) print(on, MultiplyByRate(amount, invoice.ExchRate), m4val::blank());
  };
  for (const Settlement &one : SettlementsOf(invoice)) {
    if (!one.isReceipt) continue;
    // A receipt can give two lines: one of 100 with 2 written off prints 98 as paid and 2 as
    // write-off. If it was written off entirely, only the second appears.
    printSettled(one.date, one.amount - one.writtenOff);
    printSettled(GetLangText(texts::ReportWords::WriteOff).str() + " " + DateToText(one.date).str(), one.writtenOff);
  }
  const auto open = Find<OpenInvVc>(invoice.SerNr);
  // An invoice without an open record is settled. If it has no receipts either, it prints no line
  // at all.
  if (!open) return;
  // Positive only after the due date: due 10 days ago gives 10, while an invoice due today or
  // later leaves the column blank.
  const std::int32_t daysLate = DateDiffDays(Today(), open->DueDate);
  print(std::string_view("..........."), MultiplyByRate(open->OpenVal, invoice.ExchRate),
        daysLate > 0 ? daysLate : m4val::blank());
}

void PrintOwed(Report &report, const CustomerBalance &owed) {
  report.keepTogether(3);
  report.line().skip(2).label(180, TotalOpen).right(amountColumn, owed.open + 0);
  report.line().skip(2).label(180, TotalOverdue).right(amountColumn, owed.overdue + 0);
  report.rule();
}

// The total is all that the customer owes, also on invoices that are not listed because they are too old.
CustomerBalance PrintInvoices(Report &report, const CustVc &customer, const RcVc &spec, int paid) {
  // The two modes choose invoices differently. With a date, the walk starts at number 0 and the
  // date test selects. Otherwise it starts at FirstToList and shows every approved invoice from
  // there on, so paid ones that lie between open ones appear too.
  const bool fromDate = spec.RepVariant == 1;
  Table table(report, {col::Text(Invoice, 30), col::Text(InvDate, 100), col::Text(PayDate, 180),
                       col::Figure(Amount, amountColumn), col::Text(Terms, 335), col::Figure(Reminders, 425),
                       col::Figure(DaysLate, 480, ftDec0)});
  report.line(5);
  table.headings(false);
  for (auto &invoice :
       Walk(InvoiceVc::By::CustCode, customer.Code).from(fromDate ? 0 : FirstToList(customer, paid)).breakable())
    if (invoice->OKFlag && (!fromDate || invoice->InvDate >= spec.SelDate1)) PrintInvoice(table, *invoice);
  report.rule(180, amountColumn);
  const CustomerBalance owed = CustomerOpenBalance(customer.Code);
  PrintOwed(report, owed);
  report.endsHere();
  return owed;
}

} // namespace

void CustomerStatus(const RcVc &spec) {
  constexpr int paidInvoices = 5;
  // Separate pages make no sense in a window, so the option counts only for other media.
  const bool onePageEach = spec.Opt2 && spec.Media != Medium::window;

  Report report(Title);
  PrintHeadings(report);
  CustomerBalance all;
  bool isFirst = true;
  ForCustomers({.codes = spec.SelText1, .categories = spec.SelText3}, [&](Record<CustVc> &customer) {
    if (!IsListed(*customer, spec)) return;
    // The exchange stands first so that the flag is cleared whatever the option says. The first
    // customer listed stays on the page with the headings.
    if (!std::exchange(isFirst, false) && onePageEach) report.newPage();
    PrintCustomer(report, *customer);
    const CustomerBalance owed = PrintInvoices(report, *customer, spec, paidInvoices);
    all.open += owed.open;
    all.overdue += owed.overdue;
  });
  report.line(10);
  report.keepTogether(4);
  report.line().label(0, AllListed);
  PrintOwed(report, all);
}

void OwnCustomerStatus(const RcVc &spec) {
  const bool withInvoices = spec.Opt12, withActivities = spec.Opt16, notDoneToo = spec.Opt15;
  const int paidInvoices = spec.Opt11, activities = spec.Opt14;

  Report report(Title);
  PrintHeadings(report);
  const auto customer = Find<CustVc>(spec.SelText1);
  // An unknown code ends the report after its headings, and the activities are not printed either.
  if (!customer) return;
  if (IsListed(*customer, spec)) {
    PrintCustomer(report, *customer);
    if (withInvoices) PrintInvoices(report, *customer, spec, paidInvoices);
  }
  // Stands outside the test above: a customer that IsListed rejects still gets its activities.
  if (withActivities) PrintLatestActivities(report, customer->Code, activities, notDoneToo);
}
