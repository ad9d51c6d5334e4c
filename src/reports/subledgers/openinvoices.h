// The open invoices of customers or of suppliers, now or on an earlier day, in one of five layouts.
//
// Both reports have the user's settings in the same fields: RepVariant for the layout, SelDate1 for the day, Opt1 for
// overdue invoices only, and Opt3 for amounts in the currencies of the invoices.
#pragma once

#include "ledger/money/settlement.h"
#include "output/report.h"
#include "registers/RcVc.h"
#include "reports/walks.h"

#include <map>

// An invoice that is not fully paid, or a payment that belongs to no invoice yet (`number` is -1).
struct OpenLine {
  std::int32_t number = -1;
  Link link = {};
  bool isCreditNote = false, isStopped = false;
  Str<20> reference = {}; // the invoice number that the supplier uses
  Str<60> otherName = {}; // name on the invoice, if not the customer's
  std::int32_t reminders = -1;
  tLongDate due = {};
  Str<5> currency = {};
  m4val total = {}, rate = {};
  m4val amount = {}, home = {};             // the open amount
  std::vector<Settlement> settlements = {}; // payments and credit notes; empty if the layout does not show them
};

// The selected customers or suppliers. SelText1 is a range of codes, or of names if the report is sorted by name
// (Opt2). SelText3 is a range of categories.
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
    Link link; // to the record of the customer or supplier
  };

  OpenInvoiceList(const RcVc &spec, const Words &words);
  bool showsSettlements() const { return variant_ == withPayments; }
  void print(const Partner &partner, std::vector<OpenLine> lines);
  void printTotals();

private:
  enum Variant { withPayments, overview, byAge, totalsOnly, revaluation };
  struct Sums {
    m4val amount, home, overdue; // `home` and `overdue` are in home currency
    std::array<m4val, 4> byAge;  // in the same currency as `amount`
    m4val revalued;
    void operator+=(const Sums &more);
  };
  using SumsByCurrency = std::map<std::string, Sums>; // by currency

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
