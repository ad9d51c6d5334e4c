#include "ledger/typing/currencyamounts.h"

#include "ledger/books/entries.h"
#include "ledger/money/amounts.h"
#include "windows/records/typedfields.h"

#include <map>

namespace {

using Row = TransactionVc::Row;

struct Side {
  m4val Row::*atHome, Row::*inCurrency;
};
constexpr Side sides[] = {{&Row::Debit, &Row::CurDebit}, {&Row::Credit, &Row::CurCredit}};

m4val AtHome(const Row &row) { return row.Debit - row.Credit; }

// Of two amounts that fit each other nothing tells which one was made of the other. So it is remembered for those in home
// currency, by the place of the row: which were typed, and which had been made when their row lost its rate.
struct AmountsAtHome {
  std::map<int, m4val> typed, made;

  static bool has(const std::map<int, m4val> &amounts, int place, const Row &row) {
    const auto known = amounts.find(place);
    return known != amounts.end() && known->second == AtHome(row);
  }
};

class RowInTwoCurrencies {
public:
  RowInTwoCurrencies(AmountsAtHome &known, int place, const Row &before)
      : known_(known), place_(place), before_(before), isTyped_(AmountsAtHome::has(known.typed, place, before)) {}

  void amountAtHomeTyped(Row &row) {
    for (const Side &side : sides)
      if (isMadeOfHome(side)) row.*side.inCurrency = DivideByRate(row.*side.atHome, row.ExchRate);
    known_.typed[place_] = AtHome(row);
  }

  // Or the amount in currency, or both.
  void rateTyped(Row &row) {
    const bool hasRate = !row.ExchRate.isBlank();
    for (const Side &side : sides) {
      m4val &atHome = row.*side.atHome, &inCurrency = row.*side.inCurrency;
      if (inCurrency.isBlank() && (before_.*side.inCurrency).isBlank()) continue;
      if (isMadeAtHome(side)) {
        if (hasRate) atHome = inCurrency.isBlank() ? inCurrency : MultiplyByRate(inCurrency, row.ExchRate);
        if (!hasRate) known_.made[place_] = AtHome(row);
      } else if (isMadeOfHome(side) && inCurrency == before_.*side.inCurrency) {
        inCurrency = hasRate ? DivideByRate(atHome, row.ExchRate) : m4val::blank();
      }
    }
  }

private:
  bool isMadeAtHome(const Side &side) const {
    const m4val &atHome = before_.*side.atHome, &inCurrency = before_.*side.inCurrency;
    if (isTyped_) return false;
    return atHome.isBlank() || AmountsAtHome::has(known_.made, place_, before_) ||
           (!inCurrency.isBlank() && atHome == MultiplyByRate(inCurrency, before_.ExchRate));
  }
  bool isMadeOfHome(const Side &side) const {
    const m4val &atHome = before_.*side.atHome, &inCurrency = before_.*side.inCurrency;
    return !inCurrency.isBlank() && !before_.ExchRate.isBlank() && !isMadeAtHome(side) &&
           inCurrency == DivideByRate(atHome, before_.ExchRate);
  }

  AmountsAtHome &known_;
  const int place_;
  const Row &before_;
  const bool isTyped_;
};

} // namespace

void FollowRates(Window window, const TransactionVc &before, FieldRef field) {
  TransactionVc &shown = Shown<TransactionVc>(window);
  const auto rows = RowsOf(shown);
  const auto old = RowsOf(before);
  const int stored = WindowRecordState(window) == RecordState::newRecord ? 0 : SavedMatrixRowCount(window);
  for (int place = stored; place < std::ssize(rows) && place < std::ssize(old); place++) {
    Row &row = rows[place];
    if (row.RowKind != TransactionRow::account || (field.isCell() && field.row != place)) continue;
    RowInTwoCurrencies amounts(NotesOf<AmountsAtHome>(window), place, old[place]);
    if (field == &Row::Debit || field == &Row::Credit) {
      amounts.amountAtHomeTyped(row);
      continue;
    }
    if (field == &TransactionVc::TransDate && row.ExchRate == GetExchangeRate(row.CurncyCode, before.TransDate))
      row.ExchRate = GetExchangeRate(row.CurncyCode, shown.TransDate);
    amounts.rateTyped(row);
  }
  SumUpShown(window);
}
