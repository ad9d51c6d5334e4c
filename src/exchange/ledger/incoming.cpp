#include "exchange/ledger/incoming.h"

#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "exchange/codes.h"
#include "exchange/import/import.h"
#include "ledger/books/entries.h"
#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "ledger/money/lookups.h"
#include "ledger/records/newrows.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Import.h"

const std::size_t mostTransactionRows = LargestRowData / sizeof(TransactionVc::Row) - 1;

namespace {

constexpr std::size_t mostAmountRows = 99;

// Returns the next number in the company's number series. If no series covers the date, as in old years, returns the
// next free number.
std::int32_t NextNumber(Register number, const tLongDate &date) {
  const std::int32_t next = NextSerialNumber(number, date);
  return next != -1 ? next : NextFreeNumberInRange(number, 1, INT32_MAX - 1, date);
}

template <class Row> void PutOnItsSide(Row &row, const m4val &amount) {
  row.Debit = amount.isNegative() ? m4val::blank() : amount;
  row.Credit = amount.isNegative() ? -amount : m4val::blank();
}

bool LeaveOut(int message, std::string_view detail = {}) {
  importCounts.refused++;
  TellAtImportEnd(message, detail);
  return false;
}

} // namespace

TransactionVc::Row AccountRow(std::string_view account, const m4val &amount, std::string_view text) {
  TransactionVc::Row row;
  InitRegisterRow(row, TransactionRow::account);
  row.Account = account;
  row.RowText = text;
  PutOnItsSide(row, amount);
  return row;
}

IncomingLedger::~IncomingLedger() {
  unread_.tell(msg::LinesNotRead);
  TellCount(msg::ExistingRecordsKept, existing_);
  differing_.tell(msg::TransactionsDiffer);
  TellCount(msg::LockedNotImported, locked_);
}

bool IncomingLedger::isLocked(const tLongDate &date) {
  const bool locked = IsDateLocked(date, TransactionVc::number);
  locked_ += locked;
  importCounts.refused += locked;
  return locked;
}

bool IncomingLedger::store(Record<TransactionVc> &transaction) {
  TakeFiscalYear(*transaction);
  if (transaction->SourceType == NoFiscalYear)
    return LeaveOut(msg::OutsideFiscalYearsNotImported, DateToText(transaction->TransDate));
  if (transaction.rows().size() > mostTransactionRows) return LeaveOut(msg::TooManyRows);
  if (const auto stored = Find<TransactionVc>(transaction->SourceType, transaction->Number)) {
    const bool isSame = stored->TransDate == transaction->TransDate && AmountsOf(*stored) == AmountsOf(*transaction);
    isSame ? countExisting() : nameDiffering(TransactionNumberText(*transaction));
    return false;
  }
  if (isLocked(transaction->TransDate)) return false;
  if (transaction->Number == -1) transaction->Number = NextNumber(TransactionVc::number, transaction->TransDate);
  if (transaction->Number == -1) return LeaveOut(msg::NumberSeriesFull);
  StoreImportedRecord(TransactionVc::number, transaction.buffer(), {});
  return true;
}

void IncomingLedger::storeAmounts(const tLongDate &date, std::string_view comment, const AmountsByAccount &amounts) {
  for (auto next = amounts.begin(); next != amounts.end();) {
    Record<AccAmountVc> record;
    for (; next != amounts.end() && record.rows().size() < mostAmountRows; ++next) {
      const auto &[account, amount] = *next;
      if (amount.isZero()) continue;
      MakeMissingAccount(account, {});
      AccAmountVc::Row row;
      row.Account = account;
      row.RowText = GetAccountName(account);
      PutOnItsSide(row, amount);
      AddRow(*record, row);
    }
    if (record.rows().empty() || isLocked(date)) continue;
    record->SerNr = NextNumber(AccAmountVc::number, date);
    record->TransDate = date;
    record->Comment = comment;
    StoreImportedRecord(AccAmountVc::number, record.buffer(), {});
  }
}

// ---- a line for each row --------------------------------------------------------------------------------------------

void IncomingLedger::collect(const TransactionVc &head, const TransactionVc::Row &row, bool goesOn) {
  if (!goesOn) storeCollected();
  if (collected_.rows().empty()) collected_ = Record<TransactionVc>(head);
  // Collects at most one row too many: this is enough for store() to refuse the transaction.
  if (collected_.rows().size() <= mostTransactionRows) AddRow(*collected_, row);
}

void IncomingLedger::storeCollected() {
  Record<TransactionVc> transaction = std::exchange(collected_, {});
  if (transaction.rows().empty() || userBreak) return; // after Esc, the last rows may be missing
  if (TranslatesCodes()) TranslateRecordCodes(TransactionVc::number, transaction.buffer());
  const str255 name = TransactionNumberText(*transaction);
  takeCollected_ ? takeCollected_(std::move(transaction)) : void(store(transaction));
  ShowImported(name);
}
