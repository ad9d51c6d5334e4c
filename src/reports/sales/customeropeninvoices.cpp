// Report 5: what each customer owes, now or on an earlier day, in one of five ways.
#include "blocks/AgeLimitsBlock.h"
#include "core/needs.h"
#include "ledger/money/amounts.h"
#include "ledger/records/newrecords.h"
#include "registers/CustVc.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/sales/openitems.h"
#include "texts/CustomerOpenInvoices.h"
#include "texts/OpenInvoiceTotals.h"
#include "texts/ReportWords.h"

#include <map>

using namespace texts::CustomerOpenInvoices;
using texts::ReportWords::OnAccount;

namespace {

enum Variant { withPayments, overview, byAge, totalsOnly, revaluation };
constexpr int balanceColumn = 450;
constexpr int ageColumns[] = {230, 285, 340, 395}; // not due, and three times of being overdue

// The last days of the first two of those times.
std::array<std::int32_t, 2> AgeLimits() {
  const auto &limits = Settings<AgeLimitsBlock>();
  return {limits.Days1 > 0 ? limits.Days1 : 15, limits.Days2 > 0 ? limits.Days2 : 30};
}

struct Sums {
  m4val amount, home, overdue; // the first in the currency that is shown
  std::array<m4val, 4> byAge;  // that too
  m4val revalued;

  void operator+=(const Sums &more) {
    amount += more.amount, home += more.home, overdue += more.overdue, revalued += more.revalued;
    for (std::size_t age = 0; age < byAge.size(); age++) byAge[age] += more.byAge[age];
  }
};
using SumsByCurrency = std::map<std::string, Sums>; // amounts in different currencies are never added

class OpenInvoices {
public:
  explicit OpenInvoices(const RcVc &spec) : spec(spec) {}

  void print() {
    printHeadings();
    const TextRange range = SplitRange(spec.SelText1);
    if (byName)
      for (auto &customer : Walk(CustVc::By::Name).within(range).breakable()) printCustomer(*customer);
    else
      for (auto &customer : Walk<CustVc>().within(range).breakable()) printCustomer(*customer);
    report.rule();
    printTotals();
  }

private:
  void printHeadings() {
    using texts::OpenInvoiceTotals::AtRateNow, texts::OpenInvoiceTotals::BookValue;
    auto line = report.line();
    line.label(0, Customer);
    switch (variant) {
    case withPayments:
      line.label(110, Type)
          .label(170, No)
          .labelRight(280, Date)
          .labelRight(380, Amount)
          .labelRight(balanceColumn, Balance);
      break;
    case overview:
      line.label(150, Invoice).label(210, DueDate).labelRight(300, Days);
      line.labelRight(360, IsSmallEdition() ? 0 : Reminders).labelRight(balanceColumn, Balance);
      break;
    case byAge: {
      const auto [first, second] = AgeLimits();
      line.labelRight(ageColumns[0], NotDue).right(ageColumns[1], "0 - " + std::to_string(first));
      line.right(ageColumns[2], std::to_string(first + 1) + " - " + std::to_string(second));
      line.right(ageColumns[3], std::to_string(second + 1) + " - ").labelRight(balanceColumn, Total);
      break;
    }
    case totalsOnly: line.labelRight(balanceColumn, Total); break;
    case revaluation:
      line.labelRight(220, Currency).labelRight(320, AtRateNow).labelRight(400, BookValue).labelRight(1, Difference);
    }
    if (!listsInvoices) report.rule();
  }

  void printCustomer(const CustVc &customer) {
    if (!IsAsked(customer.CustCat, spec.SelText3)) return;
    std::vector<OpenItem> items = OpenItemsOf(customer.Code, spec.SelDate1);
    std::erase_if(items, [&](const OpenItem &item) {
      if (!item.invoice) return variant == revaluation;
      return !IsAsked(item.invoice->SalesMan, spec.SelText2) || (onlyOverdue && daysLeft(item) >= 0);
    });
    if (items.empty()) return;

    SumsByCurrency ofCustomer;
    for (const OpenItem &item : items) ofCustomer[currencyOf(item).str()] += sumsOf(item);
    if (listsInvoices) printInvoices(customer, items, ofCustomer);
    for (const auto &[currency, sums] : ofCustomer) {
      if (variant == revaluation && (sums.revalued - sums.home).isZero()) continue;
      if (variant == totalsOnly && sums.amount.isZero()) continue;
      totals[currency] += sums;
      if (listsInvoices) continue;
      printSums(report.line().at(0, customer.Code).between(45, variant == totalsOnly ? 380 : 170, customer.Name),
                currency, sums);
    }
  }

  std::int32_t daysLeft(const OpenItem &item) const { return DateDiffDays(item.due, day); } // 0 without a due date
  Str<5> currencyOf(const OpenItem &item) const { return inCurrency ? item.currency : ""; }
  m4val shown(const m4val &amount, const m4val &rate) const {
    return inCurrency ? amount : MultiplyByRate(amount, rate);
  }

  Sums sumsOf(const OpenItem &item) const {
    const auto [first, second] = AgeLimits();
    const std::int32_t late = -daysLeft(item);
    Sums sums{.amount = inCurrency ? item.amount : item.home, .home = item.home, .overdue = late > 0 ? item.home : 0};
    sums.byAge[late <= 0 ? 0 : late <= first ? 1 : late <= second ? 2 : 3] = sums.amount;
    if (variant == revaluation) sums.revalued = MultiplyByRate(item.amount, GetExchangeRate(item.currency, day));
    return sums;
  }

  // ---- a line for each customer ----

  void printSums(ReportLine &line, std::string_view currency, const Sums &sums) const {
    if (variant == revaluation) {
      line.right(220, sums.amount).at(225, currency);
      line.right(320, sums.revalued).right(400, sums.home).right(1, sums.revalued - sums.home);
      return;
    }
    if (variant == byAge)
      for (std::size_t age = 0; age < sums.byAge.size(); age++) line.right(ageColumns[age], sums.byAge[age]);
    line.right(balanceColumn, sums.amount).right(1, currency);
  }

  // ---- lines for each invoice ----

  void printInvoices(const CustVc &customer, std::span<const OpenItem> items, const SumsByCurrency &sums) {
    report.keepTogether(4);
    report.rule();
    report.line()
        .at(0, customer.Code)
        .at(110, customer.Name)
        .at(300, customer.Contact)
        .right(1, inCurrency ? customer.CurncyCode : "");
    for (const OpenItem &item : items) {
      if (variant == withPayments && &item != items.data()) report.rule(300, 380, lightRule);
      if (item.invoice && item.invoice->Addr0 != customer.Name) report.line().at(110, item.invoice->Addr0);
      printItem(item);
      if (variant == withPayments && item.invoice) printSettlements(*item.invoice);
    }
    report.rule(290, balanceColumn);
    const Sums all = SumOf(sums);
    printInHomeCurrency(sums, all, !all.overdue.isZero());
  }

  void printItem(const OpenItem &item) {
    const InvoiceVc &invoice = *item.invoice;
    auto line = report.line();
    if (!item.invoice) {
      line.label(variant == overview ? 150 : 110, OnAccount);
    } else if (variant == overview) {
      line.at(150, invoice.SerNr).at(210, item.due).right(300, {daysLeft(item), ftLong}).right(360, invoice.ReminderNr);
    } else {
      line.label(110, IsCreditNote(invoice) ? CreditNote : InvoiceRow).at(170, invoice.SerNr).right(280, item.due);
      line.right(380, shown(Signed(invoice.Total, invoice), invoice.ExchRate));
    }
    line.right(balanceColumn, inCurrency ? item.amount : item.home).right(1, currencyOf(item));
  }

  void printSettlements(const InvoiceVc &invoice) {
    for (const Settlement &each : SettlementsOf(invoice, spec.SelDate1)) {
      auto line = report.line();
      line.label(110, each.isReceipt ? Receipt : CreditNote).at(170, each.number).right(280, each.date);
      line.right(380, -shown(each.amount, each.rate));
    }
  }

  // ---- totals ----

  static Sums SumOf(const SumsByCurrency &sums) {
    Sums all;
    for (const auto &[currency, each] : sums) all += each;
    return all;
  }

  // Above them stands what of it is in other currencies.
  void printInHomeCurrency(const SumsByCurrency &sums, const Sums &all, bool withOverdue) {
    for (const auto &[currency, each] : sums)
      if (!currency.empty()) report.line().right(balanceColumn, each.amount).right(1, currency);
    report.line().labelRight(380, Total).right(balanceColumn, all.home);
    if (withOverdue) report.line().labelRight(380, Overdue).right(balanceColumn, all.overdue);
  }

  void printTotals() {
    const Sums all = SumOf(totals);
    if (variant == revaluation) {
      report.line().label(0, Total).right(320, all.revalued).right(400, all.home).right(1, all.revalued - all.home);
      return;
    }
    if (variant == byAge || (inCurrency && !listsInvoices))
      for (const auto &[currency, sums] : totals) printSums(report.line().label(0, Total).at(45, ""), currency, sums);
    if (listsInvoices || !inCurrency) printInHomeCurrency(totals, all, true);
  }

  const RcVc &spec;
  const int variant = spec.RepVariant;
  const bool listsInvoices = variant == withPayments || variant == overview;
  const bool onlyOverdue = spec.Opt1, byName = spec.Opt2 == 1, inCurrency = spec.Opt3 || variant == revaluation;
  const tLongDate day = spec.SelDate1.empty() ? Today() : spec.SelDate1;

  Report report{Title};
  SumsByCurrency totals;
};

} // namespace

void CustomerOpenInvoices(const RcVc &spec) { OpenInvoices(spec).print(); }
