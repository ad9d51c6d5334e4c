/*
 * Registers five reports on customers and suppliers, tying each number to the function that prints
 * it and to the phrases for its page head. Three of the entries also carry a function that sets
 * option flags to 1. The phrases read the user's choices through member pointers, while the report
 * functions read the fields of the same names themselves, so a change to what an option means has
 * to be made in both places.
 */
#include "reports/subledgers/door.h"

#include "definitions/language.h"
#include "output/phrases.h"
#include "texts/CashFlow.h"
#include "texts/OpenInvoicesByDueDate.h"
#include "texts/PaymentForecast.h"

using namespace phrases;

// Returns the line of the page head that says when invoices are expected to be paid: on the due date, on the discount
// date, or some days late.
static Phrase WhenPaid(int who, std::int16_t Asked::*choice, std::int32_t Asked::*days) {
  // Captures by value because the lambda is returned and runs after this call has ended, when the
  // parameters are gone. The member pointers let one function serve both sides of the cash flow,
  // each with its own pair of fields.
  return [=](const Asked &asked) {
    const std::string begin = GetLangText(who).str();
    // A number of days counts only with choice 2, and -1 there stands for no number, so the due
    // date is named instead. HabitOf() in forecasts.cpp follows the same rule: choice 2 with 10
    // days gives 10 days late, choice 2 with -1 gives 0.
    if (asked.*choice == 2 && asked.*days != -1)
      return begin + std::to_string(asked.*days) + GetLangText(texts::CashFlow::DaysLate).str();
    // Choice 1 is the discount date; 0, or 2 with -1 days, ends up at the due date.
    const int by = asked.*choice == 1 ? texts::PaymentForecast::ByDiscountDate : texts::PaymentForecast::ByDueDate;
    return begin + GetLangText(by).str();
  };
}

void JoinSubLedgerReports() {
  // The value listed in a OneOf() must agree with the test in the report function. In reports 16
  // and 32, for instance, RepVariant 1 selects the discount date, and a nonzero Opt1 the totals by
  // age. In report 124 the pairs RepVariant with SerFrom and Opt14 with SerTo must match those
  // that AllFlows() passes to HabitOf(). It adds nothing for a group whose flag is 0, so with
  // Opt11, Opt12 and Opt13 all 0 the forecast is empty.
  static const Run runs[] = {
      {.number = 16,
       .body = OpenInvoicesByDueDate,
       .head = {Either(Labelled(Selections::OneCustomer, &Asked::SelText2), Always(Selections::AllCustomers)),
                Labelled(texts::PaymentForecast::Until, &Asked::SelDate1),
                {2, OneOf(&Asked::Opt1, {{0, texts::OpenInvoicesByDueDate::OneLinePerInvoice}},
                          texts::OpenInvoicesByDueDate::TotalsOnly)},
                OneOf(&Asked::RepVariant, {{1, texts::OpenInvoicesByDueDate::ByDiscountDate}},
                      texts::OpenInvoicesByDueDate::ByDueDate)}},
      {.number = 32,
       .body = PaymentForecast,
       .head = {Either(Labelled(Selections::Supplier, &Asked::SelText2), Always(Selections::AllSuppliers)),
                Labelled(texts::PaymentForecast::Until, &Asked::SelDate1),
                {2, OneOf(&Asked::RepVariant, {{1, texts::PaymentForecast::ByDiscountDate}},
                          texts::PaymentForecast::ByDueDate)},
                OneOf(&Asked::Opt2, {{0, Selections::AllOpenPurchaseInvoices}}, Selections::WithoutStoppedInvoices),
                {3, OneOf(&Asked::Opt1, {{0, texts::PaymentForecast::OneLinePerInvoice}},
                          texts::PaymentForecast::TotalsByAge)}}},
      {.number = 94,
       .body = SalesVatJournal,
       .head = {InPeriod(),
                {2, ListOf({{&Asked::Opt6, Selections::Ordinary}, {&Asked::Opt7, Selections::Credit}}, Selections::No,
                           Selections::VATInvoices)},
                ListOf({{&Asked::Opt4, Selections::PricesExcluding}, {&Asked::Opt5, Selections::Including}},
                       Selections::No, Selections::VAT),
                WhetherApproved(&Asked::Opt3, &Asked::Opt2),
                Plain(&Asked::SelText1)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = 1; }},
      {.number = 95,
       .body = PurchaseVatJournal,
       .head = {InPeriod(),
                {2, ListOf({{&Asked::Opt6, Selections::Ordinary}, {&Asked::Opt7, Selections::Credit}}, Selections::No,
                           Selections::VATInvoices)},
                Invoices(&Asked::SelText1),
                Labelled(Selections::Group, &Asked::SelText3, ": "),
                WhetherApproved(&Asked::Opt3, &Asked::Opt2)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = 1; }},
      {.number = 124,
       .body = CashFlow,
       .head = {Labelled(texts::PaymentForecast::Until, &Asked::SelDate1),
                {2, ListOf({{&Asked::Opt11, texts::CashFlow::Customers},
                            {&Asked::Opt12, texts::CashFlow::Suppliers},
                            {&Asked::Opt13, texts::CashFlow::Simulations}})},
                WhenPaid(texts::CashFlow::CustomersPay, &Asked::RepVariant, &Asked::SerFrom),
                WhenPaid(texts::CashFlow::SuppliersArePaid, &Asked::Opt14, &Asked::SerTo),
                When(&Asked::Opt2, Selections::WithoutStoppedInvoices)},
       .propose = [](RcVc &spec) { spec.Opt11 = spec.Opt12 = spec.Opt13 = 1; }},
  };
  reports.add(runs);
}
