// What each customer owes, or is owed to each supplier, now or on an earlier day, in one of five ways.
//
// Both windows have the same fields: the layout in RepVariant, the day in SelDate1, Opt1 for overdue invoices only and Opt3
// for amounts in the currencies of the invoices.
#pragma once

#include "ledger/money/settlement.h"
#include "output/report.h"
#include "registers/RcVc.h"
#include "reports/walks.h"

#include <map>

// An invoice that is not settled, or without a number what was paid on account in a currency.
struct OpenLine {
  std::int32_t number = -1;
  Link link = {};
  bool isCreditNote = false, isStopped = false;
  Str<20> reference = {}; // the supplier's own number
  Str<60> otherName = {}; // where it is not that of its customer
  std::int32_t reminders = -1;
  tLongDate due = {};
  Str<5> currency = {};
  m4val total = {}, rate = {};
  m4val amount = {}, home = {};             // what is open
  std::vector<Settlement> settlements = {}; // where they are shown
};

// SelText1 has their codes, or with Opt2 their names; SelText3 their category.
inline AskedPartners PartnersOfOpenInvoices(const RcVc &spec) {
  if (spec.Opt2 == 1) return {.names = spec.SelText1, .categories = spec.SelText3, .order = ListOrder::byName};
  return {.codes = spec.SelText1, .categories = spec.SelText3};
}

class OpenInvoiceList {
public:
  struct Words {
    int title, partner, payment, reminders = 0;
  };
  struct Partner {
    std::string_view code, name, contact, currency;
    Link link; // that the code opens
  };

  OpenInvoiceList(const RcVc &spec, const Words &words);
  bool showsSettlements() const { return variant_ == withPayments; }
  void print(const Partner &partner, std::vector<OpenLine> lines);
  void printTotals();

private:
  enum Variant { withPayments, overview, byAge, totalsOnly, revaluation };
  struct Sums {
    m4val amount, home, overdue; // the first in the currency that is shown
    std::array<m4val, 4> byAge;  // that too
    m4val revalued;
    void operator+=(const Sums &more);
  };
  using SumsByCurrency = std::map<std::string, Sums>; // amounts in different currencies are never added

  std::int32_t daysLate(const OpenLine &open) const { return DateDiffDays(day_, open.due); } // 0 without a due date
  Str<5> currencyOf(const OpenLine &open) const { return inCurrency_ ? open.currency : ""; }
  m4val shown(const m4val &amount, const m4val &rate) const;
  Sums sumsOf(const OpenLine &open) const;

  void printHeadings();
  void printSums(ReportLine &line, std::string_view currency, const Sums &sums) const;
  void printInvoices(const Partner &partner, std::span<const OpenLine> lines, const SumsByCurrency &sums);
  void printInvoice(const OpenLine &open);
  void printInHomeCurrency(const SumsByCurrency &sums, bool alwaysOverdue);
  int columnsBeforeTotals() const { return listsInvoices_ ? 4 : variant_ == byAge ? 5 : 1; }

  const Words words_;
  const int variant_;
  const bool listsInvoices_, onlyOverdue_, inCurrency_;
  const tLongDate day_;
  Report report_;
  SumsByCurrency totals_;
  bool hasStopped_ = false;
};
