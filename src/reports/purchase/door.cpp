/*
 * Registers the purchase reports under their numbers. Each entry ties a number to the function
 * that prints the report and to the phrases that tell the reader what was asked for. Some entries
 * also propose options in advance or check the request. The phrases and the printing functions
 * read options of the same names, so a changed meaning of an option has to be carried through in
 * both places. Nothing is printed here: the functions run only when a report is asked for.
 */
#include "reports/purchase/door.h"

#include "output/phrases.h"
#include "reports/period.h"
#include "texts/ExpenseJournal.h"
#include "texts/PaymentForecast.h"
#include "texts/PersonalLedger.h"
#include "texts/PersonalPaymentJournal.h"
#include "texts/PurchaseInvoiceJournal.h"
#include "texts/SupplierPaymentJournal.h"
#include "texts/WorkToInvoice.h"

using namespace phrases;

// Describes the reports and adds them in one step. Reports 30, 35 and 93 use CoversWholeMonths as
// their check, and the others have none. The vouchers of report 36 use ToldBelow as their head,
// because each voucher prints its own particulars.
void JoinPurchaseReports() {
  // Shared by the payment journals, 28 for suppliers and 92 for persons, so both describe the
  // state of the payments in the same words. Both propose Opt2 and Opt3, which stand for approved
  // and posted payments, and leave out Opt1 for those not approved.
  const Phrase payments = ListOf({{&Asked::Opt1, Selections::PaymentsNotApproved},
                                  {&Asked::Opt2, Selections::PaymentsApproved},
                                  {&Asked::Opt3, Selections::Posted}});
  // Static, so the descriptions remain after this function returns. Designated initializers must
  // follow the order in which Run declares its fields, so propose stands before check, and fields
  // left out keep their defaults. A proposal should agree with the phrases: report 26 sets Opt2 to
  // Opt6, which admits all three kinds of invoice, but leaves Opt11 alone, so the list is not
  // narrowed to stopped invoices. Report 31 sets RepVariant to 1, the overview. A new option needs
  // its phrase here, or the heading will not mention it.
  static const Run runs[] = {
      {.number = 26,
       .body = PurchaseInvoiceJournal,
       .head = {InPeriod(),
                {2, Detail()},
                Invoices(&Asked::SelText1),
                Labelled(texts::PurchaseInvoiceJournal::Supplier, &Asked::SelText2, ": "),
                When(&Asked::Opt11, texts::PaymentForecast::OnlyStopped),
                WhetherApproved(&Asked::Opt2, &Asked::Opt3),
                ListOf({{&Asked::Opt4, Selections::Invoices},
                        {&Asked::Opt5, Selections::CashInvoices},
                        {&Asked::Opt6, Selections::CreditNotes}})},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = 1; }},
      {.number = 28,
       .body = SupplierPaymentJournal,
       .head = {InPeriod(), payments, Labelled(Selections::PaymentMode, &Asked::SelText3),
                Numbers(texts::SupplierPaymentJournal::AllSupplierPayments,
                        texts::SupplierPaymentJournal::SupplierPayment, &Asked::SelText1)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = 1; }},
      {.number = 30,
       .body = SupplierPurchases,
       .head = {Labelled(Selections::Supplier, &Asked::SelText1), InPeriod(),
                Labelled(Selections::Group, &Asked::SelText2, ": ")},
       .check = CoversWholeMonths},
      {.number = 31,
       .body = SupplierOpenInvoices,
       .head = {Suppliers(&Asked::SelText1),
                {2, OneOf(&Asked::Opt1, {{0, Selections::AllOpenInvoices}, {2, Selections::OverdueInvoicesOnly}})},
                OneOf(&Asked::Opt3, {{0, Selections::HomeCurrency}, {1, Selections::OpenInvoicesInTheirCurrency}}),
                {3, OneOf(&Asked::RepVariant, {{0, Selections::WithPayments},
                                               {1, Selections::Overview},
                                               {2, Selections::ByAge},
                                               {3, Selections::OpenInvoiceTotals},
                                               {4, Selections::Revaluation}})},
                OneOf(&Asked::Opt2, {{0, Selections::ByNumber}, {1, Selections::ByName}, {2, Selections::ByCategory}}),
                Labelled(Selections::Group, &Asked::SelText3, ": "),
                Labelled(0, &Asked::SelDate1)},
       .propose = [](RcVc &spec) { spec.RepVariant = 1; }},
      {.number = 35,
       .body = SupplierLedger,
       .head = {InPeriod(), Suppliers(&Asked::SelText1), Labelled(Selections::Group, &Asked::SelText2, ": "),
                When(&Asked::Opt2, Selections::WithoutEmptyLines),
                OneOf(&Asked::Opt3, {{0, Selections::TotalsInHomeCurrency}, {1, Selections::InvoiceCurrency}})},
       .propose = [](RcVc &spec) { spec.Opt3 = 1; },
       .check = CoversWholeMonths},
      {.number = 36, .body = PurchaseInvoiceVouchers, .head = ToldBelow(), .onlyPrints = true},
      {.number = 91,
       .body = ExpenseJournal,
       .head = {InPeriod(),
                {2, Detail()},
                WhetherApproved(&Asked::Opt2, &Asked::Opt3),
                Numbers(texts::ExpenseJournal::AllExpenses, texts::ExpenseJournal::Expense, &Asked::SelText1),
                Labelled(texts::WorkToInvoice::Person, &Asked::SelText2, " ")},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = 1; }},
      {.number = 92,
       .body = PersonalPaymentJournal,
       .head = {InPeriod(),
                Numbers(texts::PersonalPaymentJournal::AllPaymentsToPersons, texts::PersonalPaymentJournal::Payment,
                        &Asked::SelText1),
                Labelled(Selections::PaymentMode, &Asked::SelText3), payments},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = 1; }},
      {.number = 93,
       .body = PersonalLedger,
       .head = {InPeriod(), When(&Asked::Opt2, texts::PersonalLedger::OnlyPersonsWithValues),
                When(&Asked::Opt3, texts::PersonalLedger::WithCurrency),
                Labelled(texts::WorkToInvoice::Person, &Asked::SelText1, " ")},
       .propose = [](RcVc &spec) { spec.Opt3 = 1; },
       .check = CoversWholeMonths},
  };
  // Comes last, when the whole table has been built. A new report only needs an entry above, as
  // the array is passed with its size.
  reports.add(runs);
}
