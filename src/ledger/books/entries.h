// The amounts that a ledger record has on accounts. Four registers have them: transactions, simulations, account
// amounts and pay slips. Sums, balances and the account index treat them alike:
//
//   for (const AccountEntry &entry : EntriesOf(transaction)) sum += entry.net();
#pragma once

#include "registers/AccAmountVc.h"
#include "registers/PaySlipVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <vector>

// Holds string_views into the record: valid until its rows change or move.
struct AccountEntry {
  std::string_view account, objects, text;
  m4val debit = m4val::blank(), credit = m4val::blank();
  std::string_view vatCode = {}, currency = {};
  m4val curDebit = m4val::blank(), curCredit = m4val::blank(); // in `currency`
  m4val rate = m4val::blank();
  bool struck = false; // struck out: not part of the balance any more

  m4val net() const { return debit - credit; }
};

// Values of RowKind: what a row of a ledger transaction contains.
namespace TransactionRow {
constexpr std::int16_t account = 1;    // a debit or credit on an account
constexpr std::int16_t change = 2;     // the row says who corrected the transaction, and when
constexpr std::int16_t referredBy = 3; // names another transaction, which refers to this transaction
constexpr std::int16_t refersTo = 4;   // names another transaction, to which this transaction refers
} // namespace TransactionRow

// Whether the row is part of the balance of an account. Rows that were struck out are not, nor are notes about
// corrections.
inline bool Counts(const TransactionVc::Row &row) { return row.RowKind == TransactionRow::account && !row.Excluded; }

AccountEntry EntryOf(const TransactionVc::Row &row); // `row.RowKind` has to be TransactionRow::account

// Return the amounts of all rows on accounts, without the rows that were struck out.
std::vector<AccountEntry> EntriesOf(const TransactionVc &transaction);
std::vector<AccountEntry> EntriesOf(const SimulationVc &simulation);
std::vector<AccountEntry> EntriesOf(const AccAmountVc &amounts);
std::vector<AccountEntry> EntriesOf(const PaySlipVc &slip);

// Whether the pay slip was posted. Its amounts are then in a ledger transaction.
inline bool IsInLedger(const PaySlipVc &slip) { return slip.Status != 0; }
// Whether balances include this record. A posted pay slip is left out, as they include its ledger transaction.
template <class T> bool IsBookedItself(const T &) { return true; }
inline bool IsBookedItself(const PaySlipVc &slip) { return !IsInLedger(slip); }

// Whether an amount was entered. A row of a pay slip has one amount with a sign, other rows have a debit and a credit.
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

// The ledger record to which an AccountEntry belongs.
struct LedgerSource {
  Register record = 0;
  std::int16_t sourceType = 0; // only for transactions
  std::int32_t number = 0;
  tLongDate date;
  std::string_view text, reference = {};
  bool simulated = false;
  const TransactionVc *transaction = nullptr; // set if the record is a transaction
};
LedgerSource SourceOf(const TransactionVc &transaction);
LedgerSource SourceOf(const SimulationVc &simulation);
LedgerSource SourceOf(const AccAmountVc &amounts);
LedgerSource SourceOf(const PaySlipVc &slip);
