// Text files with ledger transactions. Export 128 writes whole transactions, or a line for each transaction row. Import
// 7 reads a file with a line for each row.
#include "exchange/backup/sections.h"
#include "exchange/import/import.h"
#include "exchange/ledger/door.h"
#include "exchange/ledger/incoming.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/fixedwidth.h"
#include "exchange/text/form.h"
#include "exchange/text/writtendays.h"
#include "ledger/books/entries.h"
#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "ledger/records/newrows.h"
#include "messages/Import.h"
#include "reports/ledger/transactions.h"

#include <array>

namespace {

// The columns of a transaction row. On each line, they follow the fields of the transaction.
TextLine RowColumns() {
  const RowDesc &rows = *DescribeRecord(TransactionVc::number).rows;
  return ParseColumns("Account Objects RowText VATCode Qty Debit Credit CurDebit CurCredit ExchRate CurncyCode",
                      [&](std::string_view name) { return rows.find(name, 1); })
      .front();
}

// Reads a date from the next field. Returns false if the field has a text that is no date. An empty field is allowed.
bool ReadDay(tLongDate &day) {
  const str255 text = importFile.field();
  day = ReadWrittenDay(text).value_or(tLongDate());
  return text.empty() || !day.empty();
}

// Reads the fields of the transaction. Returns false if its number or date is missing or cannot be read.
bool ReadHead(TransactionVc &head) {
  head.Number = ParseDigits(importFile.field()).value_or(-1);
  head.SourceType = SourceTypeFromText(importFile.field());
  bool isRead = ReadDay(head.RegDate);
  head.TransText = importFile.field();
  isRead &= ReadDay(head.TransDate);
  head.Reference = importFile.field();
  if (head.TransDate.empty()) head.TransDate = head.RegDate;
  TakeFiscalYear(head);
  return isRead && head.Number != -1 && !head.TransDate.empty();
}

// If the file and the company write day, month and year in different orders, nothing is imported. Returns the date that
// the error message then shows, or an empty text if there is no error.
std::string DateInOtherOrder() {
  enum { entered = 2, counts = 4, columns };
  std::string found;
  DaysOfDocuments days;
  importFile.readAsOthersWrite();
  while (found.empty() && importFile.nextLine()) {
    std::array<std::string, columns> fields;
    for (std::string &field : fields) field = importFile.field();
    if (!ParseDigits(fields[0])) continue;
    for (const int column : {entered, counts})
      if (found.empty() && IsInOtherOrder(fields[column])) found = fields[column];
    days.add(fields[counts].empty() ? fields[entered] : fields[counts]);
  }
  importFile.restart();
  return found.empty() ? days.inOtherOrder() : found;
}

} // namespace

void ExportTransactionFile(const RcVc &spec) {
  const SectionFile file;
  const TextForm form(TransactionVc::number);
  if (CountRecords(TransactionVc::number) > 0) WriteSectionName("trans3");
  ForAskedTransactions(spec, TransactionOrder::byNumber, [&](const TransactionVc &transaction, Recid) {
    form.write(&transaction);
    RepLineFeedOne();
    ShowExported(transaction.Number);
  });
  RepLineFeedOne();
}

void ExportTransactionRowFile(const RcVc &spec) {
  const TextLine columns = RowColumns();
  ForAskedTransactions(spec, TransactionOrder::byNumber, [&](const TransactionVc &transaction, Recid) {
    const str255 source = SourceTypeText(transaction.SourceType);
    for (const TransactionVc::Row &row : RowsOf(transaction)) {
      if (!Counts(row)) continue;
      WriteFields({transaction.Number, source, transaction.RegDate, transaction.TransText, transaction.TransDate,
                   transaction.Reference});
      LineWriter().put(columns, &row);
      RepLineFeedOne();
    }
    ShowExported(transaction.Number);
  });
  RepLineFeedOne();
}

void ImportTransactionRows(const RcVc &) {
  if (const std::string date = DateInOtherOrder(); !date.empty()) return FailRun(msg::DatesInOtherOrder, date);
  const TextLine columns = RowColumns();
  IncomingLedger ledger;
  importFile.readAsOthersWrite();
  while (importFile.nextLine()) {
    if (!importFile.holdsData()) continue;
    importFile.beginRecord();
    TransactionVc head{};
    TransactionVc::Row row;
    InitRegisterRow(row, TransactionRow::account);
    const bool hasHead = ReadHead(head);
    ReadColumns(importFile, columns, &row);
    const TransactionVc &before = ledger.collected();
    if (!hasHead || importFile.isMisread() || row.Account.empty())
      ledger.leaveOutLine(importFile.lineNumber());
    else
      ledger.collect(head, row, head.Number == before.Number && head.SourceType == before.SourceType);
  }
  ledger.storeCollected();
}
