/*
 * Turns the open lines of one customer or supplier at a time into report lines. The constructor
 * settles the options and prints the headings. print() drops the lines that the layout does not
 * want, sums the rest by currency, and prints either the invoices or one line of sums for each
 * currency. The same sums go into totals_, from which printTotals() prints the end of the report,
 * so it has to come after the last partner. While amounts are in home currency, the currency key
 * is empty and everything falls into one entry.
 */
#include "reports/subledgers/openinvoices.h"

#include "blocks/AgeLimitsBlock.h"
#include "ledger/money/amounts.h"
#include "texts/CustomerOpenInvoices.h"
#include "texts/OpenInvoiceTotals.h"
#include "texts/ReportWords.h"
#include "texts/SupplierOpenInvoices.h"

using namespace texts::CustomerOpenInvoices;

namespace {

constexpr int balanceColumn = 450;
// The order has to match Sums::byAge, because printSums() uses one index for both.
constexpr int ageColumns[] = {202, 264, 326, 388}; // positions of columns: not due, and three ranges of days overdue

// Overdue invoices are shown in three columns: 0 to 15, 16 to 30 and more than 30 days overdue. Returns 15 and 30, or
// other limits from the settings.
std::array<std::int32_t, 2> AgeLimits() {
  // Each limit falls back on its own: settings of 10 and 0 give 10 and 30.
  const auto &limits = Settings<AgeLimitsBlock>();
  return {limits.Days1 > 0 ? limits.Days1 : 15, limits.Days2 > 0 ? limits.Days2 : 30};
}

// The number and the supplier's reference, such as `17 (A-4711)`. A star in front means that payment is stopped.
std::string NumberOf(const OpenLine &open) {
  const std::string number = (open.isStopped ? "*" : "") + std::to_string(open.number);
  return open.reference.empty() ? number : number + " (" + open.reference.str() + ")";
}

} // namespace

// Members are initialised in the order of their declaration, so variant_ has to stay declared
// before the members computed from it. Revaluation forces amounts in currency, because each
// currency needs its own sum to compare with its book value.
OpenInvoiceList::OpenInvoiceList(const RcVc &spec, const Words &words)
    : words_(words), variant_(spec.RepVariant), listsInvoices_(variant_ == withPayments || variant_ == overview),
      onlyOverdue_(spec.Opt1), inCurrency_(spec.Opt3 || variant_ == revaluation),
      day_(spec.SelDate1.empty() ? Today() : spec.SelDate1), report_(words.title) {
  printHeadings();
}

void OpenInvoiceList::printHeadings() {
  using texts::OpenInvoiceTotals::AtRateNow, texts::OpenInvoiceTotals::BookValue;
  // Each line of a layout has to fill or skip the same columns in the same order; skip() passes
  // over those that stay empty.
  auto line = report_.line();
  line.label(0, words_.partner);
  if (!listsInvoices_) line.skip(1); // no heading above the names of customers or suppliers
  switch (variant_) {
  case withPayments:
    line.label(80, Type)
        .label(140, No)
        .labelRight(300, Date)
        .labelRight(380, Amount)
        .labelRight(balanceColumn, Balance);
    break;
  case overview:
    line.label(80, Invoice).label(210, DueDate).labelRight(300, Days);
    line.labelRight(360, words_.reminders).labelRight(balanceColumn, Balance);
    break;
  case byAge: {
    // Limits of 15 and 30 give the headings "0 - 15", "16 - 30" and "31 - ".
    const auto [first, second] = AgeLimits();
    line.labelRight(ageColumns[0], NotDue).right(ageColumns[1], "0 - " + std::to_string(first));
    line.right(ageColumns[2], std::to_string(first + 1) + " - " + std::to_string(second));
    line.right(ageColumns[3], std::to_string(second + 1) + " - ").labelRight(balanceColumn, Total);
    break;
  }
  case totalsOnly: line.labelRight(balanceColumn, Total); break;
  case revaluation:
    line.labelRight(220, Currency)
        .skip(1)
        .labelRight(320, AtRateNow)
        .labelRight(400, BookValue)
        .labelRight(1, Difference);
  }
  if (!listsInvoices_) report_.rule();
}

void OpenInvoiceList::print(const Partner &partner, std::vector<OpenLine> lines) {
  // Payments on account (-1) stay in the list even if only overdue invoices are asked for, but
  // revaluation leaves them out. An invoice without a due date is 0 days late, so it is dropped
  // when only overdue ones are wanted.
  std::erase_if(lines, [&](const OpenLine &open) {
    return open.number == -1 ? variant_ == revaluation : onlyOverdue_ && daysLate(open) <= 0;
  });
  if (lines.empty()) return;

  // The sums are complete before anything is printed, since printInvoices() needs them for the
  // lines below the invoices.
  SumsByCurrency ofPartner;
  for (const OpenLine &open : lines) ofPartner[currencyOf(open).str()] += sumsOf(open);
  if (listsInvoices_) printInvoices(partner, lines, ofPartner);
  for (const auto &[currency, sums] : ofPartner) {
    // These tests come before the addition to totals_, so a currency that gets no line here is not
    // in the final totals either.
    if (variant_ == revaluation && (sums.revalued - sums.home).isZero()) continue;
    if (variant_ == totalsOnly && sums.amount.isZero()) continue;
    totals_[currency] += sums;
    if (listsInvoices_) continue;
    printSums(
        report_.line().at(0, partner.code, partner.link).between(45, variant_ == totalsOnly ? 380 : 145, partner.name),
        currency, sums);
  }
}

// ---- figures --------------------------------------------------------------------------------------------------------

void OpenInvoiceList::Sums::operator+=(const Sums &more) {
  amount += more.amount, home += more.home, overdue += more.overdue, revalued += more.revalued;
  for (std::size_t age = 0; age < byAge.size(); age++) byAge[age] += more.byAge[age];
}

// Takes the rate of the document or payment itself, not the rate of day_.
m4val OpenInvoiceList::shown(const m4val &amount, const m4val &rate) const {
  return inCurrency_ ? amount : MultiplyByRate(amount, rate);
}

OpenInvoiceList::Sums OpenInvoiceList::sumsOf(const OpenLine &open) const {
  const auto [first, second] = AgeLimits();
  const std::int32_t late = daysLate(open);
  Sums sums{.amount = inCurrency_ ? open.amount : open.home, .home = open.home, .overdue = late > 0 ? open.home : 0};
  // An invoice due on the day itself counts as not due. With limits of 15 and 30, 15 days late
  // gives index 1, 16 gives 2 and 31 gives 3.
  sums.byAge[late <= 0 ? 0 : late <= first ? 1 : late <= second ? 2 : 3] = sums.amount;
  // If 100 is open, booked at 1000 and worth 1100 at the rate of day_, the difference shown later
  // is 100.
  if (variant_ == revaluation) sums.revalued = MultiplyByRate(open.amount, GetExchangeRate(open.currency, day_));
  return sums;
}

// ---- a line for each partner ----------------------------------------------------------------------------------------

void OpenInvoiceList::printSums(ReportLine &line, std::string_view currency, const Sums &sums) const {
  if (variant_ == revaluation) {
    line.right(220, sums.amount).at(225, currency);
    line.right(320, sums.revalued).right(400, sums.home).right(1, sums.revalued - sums.home);
    return;
  }
  if (variant_ == byAge)
    for (std::size_t age = 0; age < sums.byAge.size(); age++) line.right(ageColumns[age], sums.byAge[age]);
  line.right(balanceColumn, sums.amount).right(1, currency);
}

// ---- lines for each invoice -----------------------------------------------------------------------------------------

void OpenInvoiceList::printInvoices(const Partner &partner, std::span<const OpenLine> lines,
                                    const SumsByCurrency &sums) {
  // The text given to goesOn() is repeated if the invoices run on to another page, so endsHere()
  // has to follow the last line of this partner.
  report_.keepTogether(4);
  report_.rule();
  report_.line()
      .at(0, partner.code, partner.link)
      .between(80, 295, partner.name)
      .between(300, 450, partner.contact)
      .right(1, inCurrency_ ? partner.currency : "");
  report_.goesOn(std::string(partner.code) + "  " + std::string(partner.name));
  for (const OpenLine &open : lines) {
    // Compares addresses to find the first invoice, so `open` has to remain a reference into
    // `lines`.
    if (variant_ == withPayments && &open != lines.data()) report_.rule(300, 380, lightRule);
    if (!open.otherName.empty()) report_.line().skip(1).at(80, open.otherName);
    printInvoice(open);
    for (const Settlement &each : open.settlements) {
      auto line = report_.line();
      line.skip(1).label(80, each.isReceipt ? words_.payment : CreditNote).at(140, each.number).right(300, each.date);
      // The sign is turned, so that a payment of 30 appears as -30 below an invoice of 100.
      line.right(380, -shown(each.amount, each.rate));
    }
  }
  report_.rule(290, balanceColumn);
  printInHomeCurrency(sums, false);
  report_.endsHere();
}

void OpenInvoiceList::printInvoice(const OpenLine &open) {
  hasStopped_ |= open.isStopped;
  auto line = report_.line();
  line.skip(1);
  if (open.number == -1) {
    // Both layouts that list invoices have three columns between the text and the balance.
    line.label(80, texts::ReportWords::OnAccount).skip(3);
  } else if (variant_ == overview) {
    line.between(80, 205, NumberOf(open), open.link)
        .at(210, open.due)
        .right(300, {daysLate(open), ftLong})
        .right(360, open.reminders);
  } else {
    line.label(80, open.isCreditNote ? CreditNote : InvoiceRow)
        .between(140, 245, NumberOf(open), open.link)
        .right(300, open.due);
    // Only the total of a credit note is negated here. The balance below is printed with the sign
    // it already has.
    line.right(380, shown(open.isCreditNote ? -open.total : open.total, open.rate));
  }
  line.right(balanceColumn, inCurrency_ ? open.amount : open.home).right(1, currencyOf(open));
}

// ---- totals ---------------------------------------------------------------------------------------------------------

// Prints the totals in home currency. Above them, prints the total of each other currency, before it was converted.
void OpenInvoiceList::printInHomeCurrency(const SumsByCurrency &sums, bool alwaysOverdue) {
  Sums all;
  for (const auto &[currency, each] : sums) {
    if (!currency.empty())
      report_.line().skip(columnsBeforeTotals() + 1).right(balanceColumn, each.amount).right(1, currency);
    // This also adds up `amount` across currencies, but below only `home` and `overdue` are used,
    // which are in home currency.
    all += each;
  }
  const auto print = [&](int label, const m4val &sum) {
    report_.line().skip(columnsBeforeTotals()).labelRight(380, label).right(balanceColumn, sum);
  };
  // With age columns, printSums() has already printed the total.
  if (variant_ != byAge) print(Total, all.home);
  if (alwaysOverdue || !all.overdue.isZero()) print(Overdue, all.overdue);
}

void OpenInvoiceList::printTotals() {
  report_.rule();
  if (variant_ == revaluation) {
    Sums all;
    for (const auto &[currency, sums] : totals_) all += sums;
    report_.line()
        .label(0, Total)
        .skip(3)
        .right(320, all.revalued)
        .right(400, all.home)
        .right(1, all.revalued - all.home);
    return;
  }
  // By age, the columns are always totalled, and in home currency the overdue sum follows. Other
  // layouts without invoices print either a total for each currency or the totals in home
  // currency, not both.
  if (variant_ == byAge || (inCurrency_ && !listsInvoices_))
    for (const auto &[currency, sums] : totals_) printSums(report_.line().label(0, Total).at(45, ""), currency, sums);
  if (listsInvoices_ || !inCurrency_) printInHomeCurrency(totals_, true);
  // Explains the star that NumberOf() puts in front of a number.
  if (hasStopped_) report_.line().label(0, texts::SupplierOpenInvoices::InvoiceStoppedPayment);
}
