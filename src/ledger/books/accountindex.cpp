#include "ledger/books/accountindex.h"

#include "registers/AccIndexVc.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

// Adds an index entry for each account in the rows. `isNew`: the record was just created, so it has no entries yet.
template <class Row>
void EnterRows(const LedgerSource &source, Recid id, std::span<const Row> rows, const tLongDate &date, bool isNew) {
  const auto counts = [](const Row &row) {
    if constexpr (requires { row.RowKind; })
      if (row.RowKind != TransactionRow::account) return false;
    return !row.Account.empty();
  };
  for (auto row = rows.begin(); row != rows.end(); ++row) {
    const auto isSame = [&](const Row &other) {
      return counts(other) && PStrCompare(other.Account, row->Account) == 0;
    };
    if (!counts(*row) || std::any_of(rows.begin(), row, isSame)) continue;
    Record<AccIndexVc> entry;
    *entry = {source.number, id, date, row->Account, source.record, source.sourceType};
    if (isNew || !RecordExists(AccIndexVc::number, entry.buffer())) StoreRecord(entry);
  }
}

template <class T> void EnterAll(const T &record, Recid id, bool isNew) {
  EnterRows(SourceOf(record), id, RowsOf(record), record.TransDate, isNew);
}

// Entries are never removed. So an entry is ignored if its record was deleted, or has another number or date now.
template <class T> void ReadRecord(const AccIndexVc &entry, const EntryReader &read) {
  Record<T> record;
  if (!ReadRecordById(T::number, entry.SourceId, record.buffer())) return;
  const LedgerSource source = SourceOf(*record);
  if (source.number != entry.SourceNr || source.date != entry.TransDate || !IsBookedItself(*record)) return;
  for (const AccountEntry &amount : EntriesOf(*record))
    if (PStrCompare(amount.account, entry.Account) == 0) read(source, amount);
}

// A transaction was moved from `date` to another day. Returns the rows that it had before: those above the row that
// notes the change.
std::span<const TransactionVc::Row> RowsUnder(const tLongDate &date, std::span<const TransactionVc::Row> rows) {
  for (std::size_t i = rows.size(); i-- > 0;)
    if (rows[i].RowKind == TransactionRow::change && RowAs<const TransactionVc::ChangeRow>(rows[i]).IndexDate == date)
      return rows.first(i);
  return {};
}

// `buffer` is only memory to read the transaction into. The caller uses the same buffer for all transactions.
void ReadTransaction(const AccIndexVc &entry, TransactionVc &buffer, const EntryReader &read, Struck struck) {
  if (!ReadRecordById(TransactionVc::number, entry.SourceId, &buffer)) return;
  LedgerSource source = SourceOf(buffer);
  if (source.number != entry.SourceNr || source.sourceType != entry.SourceType) return;
  // Whether the date of the transaction was changed after this index entry was made.
  const bool moved = std::exchange(source.date, entry.TransDate) != entry.TransDate;
  const auto rows = RowsOf(std::as_const(buffer));
  for (const auto &row : moved ? RowsUnder(entry.TransDate, rows) : rows) {
    if (row.RowKind != TransactionRow::account || PStrCompare(row.Account, entry.Account) != 0) continue;
    AccountEntry amount = EntryOf(row);
    amount.struck |= moved;
    if (!amount.struck || struck == Struck::read) read(source, amount);
  }
}

} // namespace

void IndexRecord(const TransactionVc &transaction, Recid id, bool isNew) {
  EnterAll(transaction, id, isNew);
  // A transaction was moved from 1 May to 3 May. Then a row of kind `change` has the old date, 1 May. The rows above it
  // were entered before the correction, and are also indexed under 1 May.
  const auto rows = RowsOf(transaction);
  tLongDate last = transaction.TransDate;
  for (std::size_t i = rows.size(); i-- > 0;) {
    if (rows[i].RowKind != TransactionRow::change) continue;
    const tLongDate &date = RowAs<const TransactionVc::ChangeRow>(rows[i]).IndexDate;
    if (date != last) EnterRows(SourceOf(transaction), id, rows.first(i), date, false);
    last = date;
  }
}
void IndexRecord(const SimulationVc &simulation, Recid id, bool isNew) { EnterAll(simulation, id, isNew); }
void IndexRecord(const AccAmountVc &amounts, Recid id, bool isNew) { EnterAll(amounts, id, isNew); }
void IndexRecord(const PaySlipVc &slip, Recid id, bool isNew) { EnterAll(slip, id, isNew); }

void ReadAccount(std::string_view account, const tLongDate &first, const tLongDate &last, const EntryReader &read,
                 Struck struck) {
  Record<TransactionVc> transaction;
  const auto readSource = [&](const AccIndexVc &entry) {
    switch (entry.SourceReg) {
    case TransactionVc::number: return ReadTransaction(entry, *transaction, read, struck);
    case SimulationVc::number: return ReadRecord<SimulationVc>(entry, read);
    case AccAmountVc::number: return ReadRecord<AccAmountVc>(entry, read);
    case PaySlipVc::number: return ReadRecord<PaySlipVc>(entry, read);
    }
  };
  // Reads one entry ahead, so that the next record is being fetched while `read` works on this one.
  std::optional<AccIndexVc> due;
  for (const auto &entry : Walk(AccIndexVc::By::main, account).from(first).to(last).breakable()) {
    ExpectRecord(entry->SourceId);
    if (due) readSource(*due);
    due = *entry;
  }
  if (due) readSource(*due);
}
