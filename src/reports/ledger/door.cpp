/*
 * Gives each ledger report its number and hands the whole table to `reports`; the commands that
 * print vouchers are added after it. An entry ties a number to the function that prints the report
 * and, where needed, to the phrases of the page head, a function that fills in proposed
 * selections, a check of the selections and the places of the columns. The small functions before
 * the table serve single entries. They share one record of selections: proposals write to it,
 * while checks, column places and page heads read it.
 */
#include "reports/ledger/door.h"

#include "definitions/language.h"
#include "ledger/records/periods.h"
#include "messages/Reports.h"
#include "output/phrases.h"
#include "reports/period.h"
#include "texts/GeneralLedger.h"
#include "texts/LedgerSetup.h"
#include "texts/PostingJournal.h"
#include "texts/TransactionChanges.h"
#include "texts/TransactionJournal.h"
#include "texts/TrialBalance.h"
#include "values/Country.h"

using namespace phrases;

namespace {

// The argument is ignored, as the answer depends on the country and not on the selections. It is
// there because When() in the page head of report 6 takes a condition on the selections.
bool InIceland(const Asked &) { return GetCountryCode() == Country::iceland; }

// If there is a column with objects (cost centres, projects) or accounts, the text column starts further to the right.
ColumnPlaces GeneralLedgerColumns(const RcVc &spec) {
  // The first condition that holds decides: a selected type of objects or the counter accounts
  // (Opt4) give 200, even if Opt7 is 1 as well. Opt7 alone gives 190, and otherwise the text
  // starts at 130, where the objects would stand.
  constexpr std::int16_t usual = 130;
  const std::int16_t text = !spec.SelText6.empty() || spec.Opt4 ? 200 : spec.Opt7 == 1 ? 190 : usual;
  // Small print goes with the shifted text: at 190 or 200 it is on, at 130 it is off.
  return {{76, 335, 400, 465, text, 130, 412, 280}, text > usual};
}

ColumnPlaces AccountBalanceColumns(const RcVc &) {
  return {.places = {24, 250, 296, 342, 388, 434, 204, 158}, .smallPrint = true};
}

// Refuses selections that the trial balance cannot combine. With a VAT code, the period must consist of whole months.
// With a VAT code or the option "By VAT code" (Opt6), no objects (cost centres, projects) can be selected.
bool MayShowVATCode(const RcVc &spec) {
  // Opt6 alone does not need whole months; only a typed code does. Either of them rules out
  // selected objects.
  const bool byVATCode = spec.Opt6, hasCode = !spec.SelText1.empty();
  if (hasCode && !CoversWholeMonths(spec)) return false;
  // Refuse() is reached only if objects are selected together with a code or Opt6. It is given
  // SelText4, the field that causes the conflict.
  return spec.SelText4.empty() || !(hasCode || byVATCode) || Refuse(msg::ObjectsWithVATCode, &RcVc::SelText4);
}

// If the report on the ledger's setup lists autotransactions (templates for ledger rows), the page head names their
// range.
std::string AutotransactionsAsked(const Asked &asked) {
  // Opt7 is also the option that makes LedgerSetup() print this section, so the head names no
  // range for a section that is left out. One filled end is enough: with only SelCode1 the text
  // ends in a colon and a blank.
  if (!asked.Opt7 || (asked.SelCode1.empty() && asked.SelCode2.empty())) return {};
  return GetLangText(texts::LedgerSetup::Autotransactions).str() + " " + asked.SelCode1.str() + " : " +
         asked.SelCode2.str();
}

// Reads the start of the period, so that must be set first. If the fiscal year begins on 1
// January, a period from 1 March gives 1 January in SelDate2, which the head of report 61 prints
// as the date of accumulation.
void AccumulateFromYearStart(RcVc &spec) { spec.SelDate2 = GetFiscalYearDates(spec.sStartDate).first; }

} // namespace

void JoinLedgerReports() {
  // For the reports in which RepVariant 0 is the detailed one. Report 82 counts the other way
  // round, with 1 as detailed, so this phrase would tell the opposite there.
  const Phrase detailFirst = OneOf(&Asked::RepVariant, {{0, Selections::Detailed}, {1, Selections::Overview}});
  // Static, so that the entries outlive this call. The table is built once, on the first call.
  static const Run runs[] = {
      {.number = 6,
       .body = GeneralLedger,
       .head = {Accounts(),
                {2, LastTransaction()},
                InPeriod(),
                YearToDate(),
                Objects(),
                ObjectType(),
                Quoted(Selections::TextContains, &Asked::SelText7),
                Labelled(texts::GeneralLedger::VATCodes, &Asked::SelText1),
                IncludingSimulations(),
                Either(When(&Asked::Opt2, Selections::IncludingCorrectedRows),
                       When(InIceland, Always(Selections::WithoutCorrectedRows))),
                StillOpen()},
       .propose = [](RcVc &spec) { spec.Opt2 = GetCountryCode() == Country::iceland; },
       .columns = GeneralLedgerColumns},
      {.number = 15,
       .body = TransactionJournal,
       .head = {Either(Labelled(texts::TransactionJournal::Transactions, &Asked::SelText1),
                       Always(texts::TransactionJournal::AllTransactions)),
                {2, LastTransaction()},
                InPeriod(),
                Labelled(texts::GeneralLedger::VATCodes, &Asked::SelText2)}},
      {.number = 17,
       .body = LedgerSetup,
       .head = {{2, LastTransaction()}, AutotransactionsAsked},
       .propose =
           [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = spec.Opt10 = 1; }},
      {.number = 20,
       .body = TrialBalance,
       .head = {InPeriod(),
                {2, LastTransaction()},
                YearToDate(),
                Accounts(),
                Objects(),
                Labelled(texts::GeneralLedger::VATCodes, &Asked::SelText1),
                IncludingSimulations(),
                StillOpen(),
                When(&Asked::Opt5, Selections::WithNumbersOfTransactions),
                When(&Asked::Opt6, texts::TrialBalance::ByVATCode)},
       .check = MayShowVATCode,
       .columns =
           [](const RcVc &) {
             return ColumnPlaces{.places = {50, 288, 384, 480}};
           }},
      {.number = 24,
       .body = TransactionChanges,
       .head = {InPeriod(),
                {2, LastTransaction()},
                Labelled(texts::TransactionChanges::ChangesSince, &Asked::SelDate3),
                StillOpen()}},
      {.number = 25, .body = TransactionVouchers, .head = ToldBelow(), .onlyPrints = true},
      {.number = 61,
       .body = AccountBalances,
       .head = {InPeriod(),
                {2, LastTransaction()},
                Accounts(),
                Objects(),
                Labelled(Selections::ValuesFrom, &Asked::SelDate1, " "),
                Labelled(Selections::AccumulatedFrom, &Asked::SelDate2, " "),
                IncludingSimulations(),
                When(&Asked::Opt2, Selections::LedgerTotalsOnly),
                When(&Asked::Opt5, Selections::WithTransactionNumbers)},
       .propose =
           [](RcVc &spec) {
             spec.Opt10 = 1;
             AccumulateFromYearStart(spec);
           },
       .columns = AccountBalanceColumns},
      {.number = 65, .body = InvoicePostingJournal, .head = {InPeriod(), {2, detailFirst}, Invoices(&Asked::SelText1)}},
      {67, VATCodeCheck},
      {.number = 82,
       .body = CustomerAccounts,
       .head = {InPeriod(), {2, Detail()}, Customers(&Asked::SelText1), IncludingSimulations()}},
      {.number = 83,
       .body = ObjectResults,
       .head = {InPeriod(),
                {2, LastTransaction()},
                Labelled(Selections::Accounts, &Asked::SelText5),
                ObjectType(),
                Objects(),
                IncludingSimulations(),
                When(&Asked::Opt5, Selections::WithTransactionNumbers)},
       .propose = [](RcVc &spec) { spec.Opt6 = 1; },
       .columns = InSmallPrint},
      {85, RecordCounts},
      {.number = 112,
       .body = PostingJournal,
       .head = {InPeriod(),
                {2, detailFirst},
                OneOf(&Asked::Opt1, {{4, Selections::GoodsReceipts},
                                     {5, Selections::Invoices},
                                     {8, Selections::Deliveries},
                                     {10, texts::PostingJournal::Receipts},
                                     {28, texts::PostingJournal::PurchaseInvoices},
                                     {30, texts::PostingJournal::SupplierPayments},
                                     {92, Selections::StockMovements},
                                     {138, texts::PostingJournal::CashIn},
                                     {139, texts::PostingJournal::CashOut}})},
       .propose =
           [](RcVc &spec) {
             // The numbers are keys of the phrases in the head above: RepVariant 1 is the overview
             // and Opt1 5 stands for invoices. Change them together.
             spec.RepVariant = 1;
             spec.Opt1 = 5;
           }},
      {.number = 122, .body = SimulationVouchers, .head = ToldBelow(), .onlyPrints = true},
      {.number = 123,
       .body = ExchangeRates,
       .head = ToldBelow(),
       .propose = [](RcVc &spec) { spec.SelDate1 = Today(); }},
  };
  reports.add(runs);
  AddListings(VoucherListings());
  AddActions(VoucherActions());
}
