// The expected payments, sorted by date, in home currency: from customers (report 16), to suppliers (report 32), and
// both together with the simulated transactions on bank accounts (report 124).
#include "blocks/PayModesBlock.h"
#include "ledger/money/amounts.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SimulationVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "reports/asked.h"
#include "reports/subledgers/door.h"
#include "reports/table.h"
#include "texts/CashFlow.h"
#include "texts/OpenInvoiceTotals.h"
#include "texts/OpenInvoicesByDueDate.h"
#include "texts/PaymentForecast.h"
#include "texts/ReportWords.h"
#include "texts/Sources.h"

#include <algorithm>

namespace {

// ---- expected payments ----------------------------------------------------------------------------------------------

struct Expected {
  tLongDate day;
  int source; // ID of the translated text for the kind of document, such as "Invoice"
  std::int32_t number;
  std::string code, name;
  m4val amount; // in home currency
  std::string note = {};
  Link link = {};
};
using Forecast = std::vector<Expected>;

// When the user expects invoices to be paid: on the due date, on the discount date, or a number of days late.
struct Habit {
  bool byDiscount = false;
  std::int32_t daysLate = 0;

  // If the discount date has passed, the invoice is expected to be paid on its due date.
  bool hasDiscount(const tLongDate &discount) const { return byDiscount && discount >= Today(); }
  tLongDate dayOf(const tLongDate &due, const tLongDate &discount) const {
    return DateAddDays(hasDiscount(discount) ? discount : due, daysLate);
  }
};

// Subtracts the cash discount, which is rounded to whole currency units.
m4val LessDiscount(const m4val &open, const m4val &percent) { return open - M4ValPercentOf(percent, open, 0); }

Forecast Sorted(Forecast all) {
  std::ranges::stable_sort(all, {}, &Expected::day);
  return all;
}

// Open invoices of customers, at the exchange rate of the day on which they fall due.
Forecast FromCustomers(const Habit &habit, const tLongDate &until, std::string_view customer = {}) {
  Forecast all;
  const auto &key = habit.byDiscount ? OpenInvVc::By::RebDate : OpenInvVc::By::DueDate;
  for (const auto &open : Walk(key).breakable()) {
    const tLongDate day = habit.dayOf(open->DueDate, open->RebDate);
    if (!DateInRange(day, {}, until) || !IsAsked(open->CustCode, customer)) continue;
    const m4val paid = habit.hasDiscount(open->RebDate)
                           ? LessDiscount(open->OpenVal, Find<InvoiceVc>(open->InvNr)->CashDiscPrc)
                           : open->OpenVal;
    const m4val rate = GetExchangeRate(open->CurncyCode, DateAddDays(day, -habit.daysLate));
    all.push_back({day, texts::Sources::Invoice, open->InvNr, open->CustCode.str(), open->Addr0.str(),
                   MultiplyByRate(paid, rate)});
  }
  return Sorted(all);
}

enum class AtRate { ofInvoice, ofDay };

Forecast ToSuppliers(const Habit &habit, const tLongDate &until, AtRate atRate, bool withoutStopped,
                     std::string_view supplier = {}) {
  Forecast all;
  const auto &key = habit.byDiscount ? PurchInvVc::By::RebDate : PurchInvVc::By::DueDate;
  for (const auto &invoice : Walk(key, std::int16_t{0}).breakable()) {
    const tLongDate day = habit.dayOf(invoice->DueDate, invoice->PayByDate);
    if (!DateInRange(day, {}, until) || !invoice->OKFlag || !IsAsked(invoice->VECode, supplier)) continue;
    if (withoutStopped && invoice->PayStop) continue;
    const m4val paid = habit.hasDiscount(invoice->PayByDate)
                           ? LessDiscount(invoice->RestVal, Find<PayTermsVc>(invoice->PayTerm)->TermDiscPrc)
                           : invoice->RestVal;
    const m4val rate = atRate == AtRate::ofDay ? GetExchangeRate(invoice->CurncyCode, day) : invoice->ExchRate;
    const Str<60> name = invoice->VEName.empty() ? Find<SupplierVc>(invoice->VECode)->Name : invoice->VEName;
    all.push_back({day,
                   texts::Sources::PurchaseInvoice,
                   invoice->SerNr,
                   invoice->VECode.str(),
                   name.str(),
                   MultiplyByRate(paid, rate),
                   invoice->Comment.str(),
                   {Link::purchaseInvoice, invoice.id}});
  }
  return Sorted(all);
}

// Payments to suppliers that the bank has not made yet. Their invoices are no longer open, but the money is still on
// the company's bank account.
Forecast PaymentsToCome(const tLongDate &until) {
  Forecast all;
  for (const auto &payment : Walk(SuppPayVc::By::TransDate).within(tLongDate(), until).breakable()) {
    const tLongDate day = payment->TransDate.empty() ? payment->RegDate : payment->TransDate;
    if (!payment->OKFlag && DateInRange(day, {}, until))
      all.push_back({day, texts::Sources::SupplierPayment, payment->SerNr, payment->PayMode.str(),
                     payment->Comment.str(), payment->BasePayVal});
  }
  return all;
}

// The rows of simulated transactions on bank and cash accounts (those in the settings "Payment modes"). Money that
// comes in is positive.
Forecast Simulated(const tLongDate &until) {
  Forecast all;
  for (const auto &simulation : Walk(SimulationVc::By::TransDate).within(tLongDate(), until).breakable())
    for (const SimulationVc::Row &row : simulation.rows())
      if (!row.Account.empty() && FindSettings(&PayModesBlock::PMAccount, row.Account))
        all.push_back({simulation->TransDate, texts::Sources::Simulation, simulation->SerNr, row.Account.str(),
                       row.RowText.str(), row.Debit - row.Credit});
  return all;
}

// ---- customers or suppliers (reports 16 and 32) ---------------------------------------------------------------------

void PrintByDay(Report &report, const Forecast &all, int partner) {
  using namespace texts::PaymentForecast;
  Table table(report, {col::Text(Date, 0), col::Text(Invoice, 60), col::Text(partner, 120), col::Name(Name, 180, 320),
                       col::Figure(Amount, 390), col::Figure(Accumulated, 480)});
  table.headings();
  m4val accumulated;
  for (const Expected &each : all) {
    table.line({each.day, {each.number, each.link}, each.code, each.name, each.amount, accumulated += each.amount});
    if (!each.note.empty()) report.line().at(60, each.note);
  }
  table.total();
}

void PrintByAge(Report &report, const Forecast &all) {
  using namespace texts::OpenInvoiceTotals;
  const tLongDate today = Today();
  m4val overdue, within15, within30, later;
  for (const Expected &each : all) {
    const std::int32_t days = DateDiffDays(each.day, today);
    (days < 0 ? overdue : days <= 15 ? within15 : days <= 30 ? within30 : later) += each.amount;
  }
  report.line().label(140, Overdue).right(380, overdue);
  report.line().label(140, DueIn).label(200, Days0To15).label(240, Days).right(380, within15);
  report.line().label(200, Days16To30).label(240, Days).right(380, within30);
  report.line().label(200, DaysOver30).label(240, Days).right(380, later);
}

// ---- cash flow (report 124) -----------------------------------------------------------------------------------------

// `choice`: 0 = invoices are paid on the due date, 1 = on the discount date, 2 = `days` days after the due date.
Habit HabitOf(int choice, std::int32_t days) { return {choice == 1, choice == 2 && days != -1 ? days : 0}; }

// All expected payments, sorted by date. On the same day, payments to suppliers come first, then those from customers,
// then simulated transactions.
Forecast AllFlows(const RcVc &spec) {
  const bool customers = spec.Opt11, suppliers = spec.Opt12, simulations = spec.Opt13, withoutStopped = spec.Opt2;
  Forecast all;
  const auto add = [&](const Forecast &more) { all.insert(all.end(), more.begin(), more.end()); };
  if (suppliers) add(ToSuppliers(HabitOf(spec.Opt14, spec.SerTo), spec.SelDate1, AtRate::ofDay, withoutStopped));
  if (suppliers) add(PaymentsToCome(spec.SelDate1));
  if (customers) add(FromCustomers(HabitOf(spec.RepVariant, spec.SerFrom), spec.SelDate1));
  if (simulations) add(Simulated(spec.SelDate1));
  return Sorted(all);
}

struct Flow {
  m4val in = m4val::blank(), out = m4val::blank();

  // A credit note to a customer reduces `in`, one from a supplier reduces `out`.
  void add(const Expected &each) {
    if (each.source == texts::Sources::PurchaseInvoice || each.source == texts::Sources::SupplierPayment)
      out += each.amount;
    else if (each.source == texts::Sources::Simulation && each.amount.isNegative())
      out -= each.amount;
    else
      in += each.amount;
  }
};

} // namespace

void OpenInvoicesByDueDate(const RcVc &spec) {
  using namespace texts::OpenInvoicesByDueDate;
  Report report(Title);
  const Forecast all = FromCustomers({.byDiscount = spec.RepVariant == 1}, spec.SelDate1, spec.SelText2);
  spec.Opt1 ? PrintByAge(report, all) : PrintByDay(report, all, Customer);
}

void PaymentForecast(const RcVc &spec) {
  using namespace texts::PaymentForecast;
  Report report(Title);
  const Forecast all =
      ToSuppliers({.byDiscount = spec.RepVariant == 1}, spec.SelDate1, AtRate::ofInvoice, spec.Opt2, spec.SelText2);
  spec.Opt1 ? PrintByAge(report, all) : PrintByDay(report, all, Supplier);
}

void CashFlow(const RcVc &spec) {
  using namespace texts::CashFlow;
  const bool byDay = spec.Opt1, withNames = spec.Opt3;

  Report report(Title);
  Table table(report, {col::Text(Date, 0), col::Text(Document, 55).only(!byDay),
                       col::Name(withNames ? Name : Code, 125, 255).only(!byDay), col::Sum(In, 325), col::Sum(Out, 400),
                       col::Figure(Balance, 480)});
  table.headings();
  const Forecast all = AllFlows(spec);
  Flow flow;
  m4val balance;
  for (const Expected &each : all) {
    flow.add(each);
    if (byDay && &each != &all.back() && (&each)[1].day == each.day) continue;
    const std::string document = GetLangText(each.source).str() + ":" + std::to_string(each.number);
    table.line({each.day,
                {document, {Link::document}},
                withNames ? each.name : each.code,
                flow.in,
                flow.out,
                balance += flow.in - flow.out});
    flow = {};
  }
  report.rule();
  table.uncounted({GetLangText(texts::ReportWords::Total), {}, {}, table.sum(3), table.sum(4), balance});
}
