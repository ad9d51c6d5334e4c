/*
 * Builds up ledger rows from single signed amounts. Both AddAmount overloads go through
 * AddToRecord, which looks for a row that the amount may join, appends one if there is none, and
 * then nets the amount into its debit and credit. What differs between transactions and
 * simulations is left to the overloads MayJoin, Begin and AddDetails. AddReversedRows feeds the
 * rows of another transaction through the same path with the sign turned round.
 */
#include "ledger/books/ledgerrows.h"

#include "ledger/books/entries.h"
#include "ledger/books/objects.h"
#include "ledger/records/newrows.h"

#include <algorithm>
#include <ranges>

namespace {

// Leaves at most one side filled. A debit of 100 with an amount of -130 gives a net of -30: the
// debit becomes blank and the credit 30. A net of exactly 0 stays as a debit of 0.
void AddToSides(m4val &debit, m4val &credit, const m4val &amount) {
  const m4val net = debit - credit + amount;
  debit = net.isNegative() ? m4val::blank() : net;
  credit = net.isNegative() ? -net : m4val::blank();
}

// ---- fields that only rows of transactions have ----

bool MayJoin(const TransactionVc::Row &row, const LedgerRow &more) {
  // An amount without currency may join a row in any currency. One with a currency needs the same
  // currency and, if it has a rate, the same rate, so that the row's single rate stays true for
  // its whole amount.
  if (!Counts(row)) return false;
  return more.currency.empty() ||
         (row.CurncyCode == more.currency && (more.rate.isBlank() || row.ExchRate == more.rate));
}
void Begin(TransactionVc::Row &row, const LedgerRow &details) {
  InitRegisterRow(row, TransactionRow::account);
  row.CurncyCode = details.currency;
  if (!details.currency.empty()) row.ExchRate = details.rate;
}
void AddDetails(TransactionVc::Row &row, const LedgerRow &more) {
  if (!more.quantity.isBlank()) row.Qty += more.quantity;
  if (!more.currency.empty() && !more.inCurrency.isBlank()) AddToSides(row.CurDebit, row.CurCredit, more.inCurrency);
}

bool MayJoin(const SimulationVc::Row &, const LedgerRow &) { return true; }
void Begin(SimulationVc::Row &, const LedgerRow &) {}
// Simulations take no quantity or currency from the details, so these overloads do nothing.
void AddDetails(SimulationVc::Row &, const LedgerRow &) {}

// ---- rows of transactions and simulations ----

template <class Row> Row NewRow(std::string_view account, const ObjectList &objects, const LedgerRow &details) {
  Row row;
  Begin(row, details);
  row.Account = account;
  row.Objects = objects;
  row.VATCode = details.vatCode;
  row.RowText = details.text;
  row.Debit = row.Credit = m4val::blank();
  return row;
}

template <class T>
void AddToRecord(T &record, std::string_view account, const m4val &amount, const LedgerRow &details) {
  // A zero amount adds nothing at all, not even its quantity or its amount in currency.
  if (account.empty() || amount.isZero()) return;
  const ObjectList objects =
      CombineObjects({details.objects.value_or(""), DemandedObjects(account, details.about.value_or(""))});
  // If there is a similar row, the amount is added to it: a debit of 100 and a credit of 30 make a debit of 70.
  const bool joinsAny = !details.objects && !details.about;
  // The text is not compared: an amount that joins a row leaves that row's text as it is, and its
  // own is dropped.
  const auto isAlike = [&](const typename T::Row &row) {
    return row.Account == account && (joinsAny || row.Objects == objects) && row.VATCode == details.vatCode &&
           MayJoin(row, details);
  };
  // If several rows match, the amount is added to the last one.
  auto row = std::ranges::find_if(RowsOf(record) | std::views::reverse, isAlike);
  if (details.ownRow || row == RowsOf(record).rend()) {
    AddRow(record, NewRow<typename T::Row>(account, objects, details));
    // The search result cannot be used after a row was added, so the iterator is taken again, now
    // at the new last row.
    row = RowsOf(record).rbegin();
  }
  AddToSides(row->Debit, row->Credit, amount);
  AddDetails(*row, details);
}

} // namespace

void AddAmount(TransactionVc &transaction, std::string_view account, const m4val &amount, const LedgerRow &row) {
  AddToRecord(transaction, account, amount, row);
}
void AddAmount(SimulationVc &simulation, std::string_view account, const m4val &amount, const LedgerRow &row) {
  AddToRecord(simulation, account, amount, row);
}

void AddReversedRows(TransactionVc &transaction, const TransactionVc &other) {
  for (const TransactionVc::Row &row : RowsOf(other)) {
    if (!Counts(row)) continue;
    const bool isForeign = !row.CurncyCode.empty();
    // A debit of 100 is passed on as -100 and so becomes a credit. As the objects are given even
    // when empty, it can only join a row with the same ones.
    AddAmount(transaction, row.Account, row.Credit - row.Debit,
              {.objects = row.Objects,
               .vatCode = row.VATCode,
               .text = row.RowText,
               .inCurrency = isForeign ? row.CurCredit - row.CurDebit : m4val::blank(),
               .currency = row.CurncyCode,
               .rate = row.ExchRate});
  }
  // Runs from the end, so that removing a row does not shift those still to be visited.
  for (int row = static_cast<int>(RowsOf(transaction).size()); row-- > 0;)
    if (const auto &left = RowsOf(transaction)[row]; left.Debit.isZero() && left.Credit.isZero())
      RemoveRow(transaction, row);
}
