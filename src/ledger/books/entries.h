// What a ledger record puts on accounts. Four registers do: transactions, simulations, account amounts and pay slips.
// Sums, balances and the account index treat them alike:
//
//   for (const AccountEntry &entry : EntriesOf(transaction)) sum += entry.net();
#pragma once

#include "registers/AccAmountVc.h"
#include "registers/PaySlipVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <vector>

// The texts are those of the record: valid until its rows change or move.
struct AccountEntry {
  std::string_view account, objects, text;
  m4val debit = m4val::blank(), credit = m4val::blank();
  std::string_view vatCode = {}, currency = {};
  m4val curDebit = m4val::blank(), curCredit = m4val::blank(); // in that currency
  m4val rate = m4val::blank();
  bool struck = false; // it counts no more

  m4val net() const { return debit - credit; }
};

// Kinds of rows in a transaction.
namespace TransactionRow {
constexpr std::int16_t account = 1;
constexpr std::int16_t change = 2;     // who corrected it: the rows below were added since
constexpr std::int16_t referredBy = 3; // another transaction that names this one
constexpr std::int16_t refersTo = 4;
} // namespace TransactionRow

// Account rows do, unless they are struck out.
inline bool Counts(const TransactionVc::Row &row) { return row.RowKind == TransactionRow::account && !row.Excluded; }

AccountEntry EntryOf(const TransactionVc::Row &row); // of an account row

// Those of the rows that count: not of references, and not of struck out rows.
std::vector<AccountEntry> EntriesOf(const TransactionVc &transaction);
std::vector<AccountEntry> EntriesOf(const SimulationVc &simulation);
std::vector<AccountEntry> EntriesOf(const AccAmountVc &amounts);
std::vector<AccountEntry> EntriesOf(const PaySlipVc &slip);

// A pay slip that was posted has left its amounts to a transaction: it is in no balance and on no account any more.
inline bool IsInLedger(const PaySlipVc &slip) { return slip.Status != 0; }
template <class T> bool IsBookedItself(const T &) { return true; }
inline bool IsBookedItself(const PaySlipVc &slip) { return !IsInLedger(slip); }

// Whether an amount was entered. Rows of pay slips have one with a sign, the others a debit and a credit.
template <class Row> bool HasLedgerAmount(const Row &row) {
  if constexpr (requires { row.Sum; })
    return !row.Sum.isBlank();
  else
    return !row.Debit.isBlank() || !row.Credit.isBlank();
}

template <class T> m4val LedgerDifference(const T &record) {
  m4val difference;
  for (const AccountEntry &entry : EntriesOf(record)) difference += entry.net();
  return difference;
}

// The record that entries come from.
struct LedgerSource {
  Register record = 0;
  std::int16_t sourceType = 0; // of a transaction
  std::int32_t number = 0;
  tLongDate date;
  std::string_view text, reference = {};
  bool simulated = false;
  const TransactionVc *transaction = nullptr; // when it is one
};
LedgerSource SourceOf(const TransactionVc &transaction);
LedgerSource SourceOf(const SimulationVc &simulation);
LedgerSource SourceOf(const AccAmountVc &amounts);
LedgerSource SourceOf(const PaySlipVc &slip);
