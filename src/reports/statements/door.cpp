/*
 * Gives each report a number, the function that prints it, the phrases of its page head and, where
 * needed, a step that fills in proposed choices and a check that can refuse them. All these steps
 * work on the same `RcVc`, so a title proposed there reaches `TitleOf` when the report prints.
 * JoinStatements() hands the finished list to `reports` and connects the balance functions that
 * formulas call.
 */
#include "reports/statements/door.h"

#include "blocks/CurrencyBlock.h"
#include "database/records/records.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/jobqueue.h"
#include "output/phrases.h"
#include "output/selections.h"
#include "reports/period.h"
#include "texts/BalanceSheet.h"
#include "texts/IncomeStatement.h"
#include "texts/KeyFigures.h"
#include "values/Comparison.h"

using namespace phrases;

namespace {

// Proposes the usual title of the statement, or the one that the user has stored in the settings "Report favourites".
void TakeTitle(RcVc &spec) { spec.SelText1 = RepDefaultRangeText(spec.rn); }

// An empty currency passes without a lookup. The message appears only if a code was entered and
// the settings do not have it.
bool HasKnownCurrency(const RcVc &spec) {
  return spec.RcCurrency.empty() || FindSettings(&CurrencyBlock::CurrencyCode, Str<5>(spec.RcCurrency)) ||
         Refuse(msg::CurrencyNotValid, &RcVc::RcCurrency);
}

bool MayBreakDown(const RcVc &spec) {
  // With totals only there are no lines of accounts that could be split by object. Choice 3,
  // totals that are not empty, may be combined with an object type.
  if (spec.Opt129 == 2 && !spec.SelText6.empty()) return Refuse(msg::ObjectTypeWithBreakdown);
  return HasKnownCurrency(spec);
}

PageHead HeadOfStatement(bool ofBalances) {
  const Phrase unit = OneOf(&Asked::Opt127, {{0, Selections::AmountsWithDecimals},
                                             {1, Selections::AmountsInThousands},
                                             {2, Selections::AmountsInMillions},
                                             {3, Selections::AmountsByKeyFigure},
                                             {4, Selections::WholeAmounts}});
  const Phrase accounts = OneOf(&Asked::Opt129, {{0, Selections::AllAccounts},
                                                 {1, Selections::UsedAccounts},
                                                 {2, Selections::LedgerTotalsOnly},
                                                 {3, Selections::TotalsOnlyNotEmpty}});
  // With an object type but without `Opt3`, amounts that have no object are missing from the
  // totals too, so the page head has to say so.
  const auto hasObjectType = [](const Asked &asked) { return !asked.SelText6.empty(); };
  // Matches the columns: only an income statement without a comparison has a column for the year
  // to date. `ofBalances` is captured by copy because the page head outlives this call.
  const auto showsYear = [=](const Asked &asked) { return !ofBalances && asked.Opt83 == Comparison::noComparison; };
  return {InPeriod(),
          {2, LastTransaction()},
          When(showsYear, YearToDate()),
          Objects(),
          ObjectType(),
          IncludingSimulations(),
          Labelled(Selections::Currency, &Asked::RcCurrency),
          unit,
          StatementColumns(ofBalances),
          accounts,
          Either(When(&Asked::Opt3, Selections::WithAmountsWithoutObject),
                 When(hasObjectType, Always(Selections::OnlyAmountsWithObject))),
          When(&Asked::Opt5, Selections::WithNumbersOfTransactions),
          StillOpen()};
}

} // namespace

void JoinStatements() {
  const PageHead ofOwnKeyFigures = {InPeriod(), {2, LastTransaction()}, Objects(), IncludingSimulations()};
  const PageHead ofBalances = HeadOfStatement(true), ofIncome = HeadOfStatement(false);
  const auto beginIncome = [](RcVc &spec) {
    spec.Opt2 = 1;
    TakeTitle(spec);
  };
  // Report 19 keeps a range of codes in `SelText1`, where the statements keep their title. It must
  // therefore not propose a title.
  std::vector<Run> runs = {
      {.number = 19,
       .body = KeyFigures,
       .head = {InPeriod(),
                {2, LastTransaction()},
                Labelled(texts::KeyFigures::Codes, &Asked::SelText1),
                Objects(),
                IncludingSimulations()},
       .title = texts::KeyFigures::Title},
      {.number = 21,
       .body = BalanceSheet,
       .head = ofBalances,
       .propose = TakeTitle,
       .check = MayBreakDown,
       .title = texts::BalanceSheet::Title},
      {.number = 22,
       .body = IncomeStatement,
       .head = ofIncome,
       .propose = beginIncome,
       .check = MayBreakDown,
       .title = texts::IncomeStatement::Title},
      {.number = 33,
       .body = VATReport,
       .head = {InPeriod(),
                {2, LastTransaction()},
                Objects(),
                IncludingSimulations(),
                When(&Asked::Opt5, Selections::WithTransactionNumbers),
                StillOpen()}},
  };
  // The numbers run from 37 to 41, 42 to 46 and 47 to 51 without gaps. A sixth report of key
  // figures would get 37 + 5 = 42, which is the first balance sheet. The printing functions also
  // derive the block or register from this number, so both must stay in the same order.
  for (int own = 0; own < 5; own++) {
    runs.push_back({.number = firstOwnKeyFigures + own, .body = OwnKeyFigures, .head = ofOwnKeyFigures});
    runs.push_back({.number = firstOwnBalanceSheet + own,
                    .body = OwnBalanceSheet,
                    .head = ofBalances,
                    .propose = TakeTitle,
                    .check = HasKnownCurrency});
    runs.push_back({.number = firstOwnIncomeStatement + own,
                    .body = OwnIncomeStatement,
                    .head = ofIncome,
                    .propose = beginIncome,
                    .check = HasKnownCurrency});
  }
  reports.add(runs);
  ConnectBuiltins(BuiltinGroup::balances, ScriptBalanceCalls());
}

// The stored title is looked up again here because the user may have cleared the proposed one, and
// because reports 37 to 41 propose none.
std::string TitleOf(const RcVc &spec) {
  if (!spec.SelText1.empty()) return spec.SelText1.str();
  const auto kept = RepDefaultRangeText(spec.rn);
  return kept.empty() ? ListedName(spec) : kept.str();
}
