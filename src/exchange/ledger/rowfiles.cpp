// Ledger transactions as lines of fields: export 128, as a section or with a line for each row, and import 7, which reads
// the latter.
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

namespace {

// What a line has behind the fields of its transaction.
TextLine RowColumns() {
  const RowDesc &rows = *DescribeRecord(TransactionVc::number).rows;
  return ParseColumns("Account Objects RowText VATCode Qty Debit Credit CurDebit CurCredit ExchRate CurncyCode",
                      [&](std::string_view name) { return rows.find(name, 1); })
      .front();
}

// False: it is none, though something stands there.
bool ReadDay(tLongDate &day) {
  const str255 text = importFile.field();
  day = ReadWrittenDay(text).value_or(tLongDate());
  return text.empty() || !day.empty();
}

// False: it has no number, no date or one that does not exist.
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

// The first date of the file that was written in another order than the company's; empty when there is none.
str255 DateInOtherOrder() {
  constexpr int dateColumns[] = {2, 4}, columns = 5;
  str255 found;
  importFile.readAsOthersWrite();
  while (found.empty() && importFile.nextLine()) {
    const bool isRow = ParseDigits(importFile.field()).has_value();
    for (int column = 1; column < columns; column++) {
      const std::string_view text = importFile.field();
      if (isRow && found.empty() && std::ranges::count(dateColumns, column) && IsInOtherOrder(text)) found = text;
    }
  }
  importFile.restart();
  return found;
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
  if (const str255 date = DateInOtherOrder(); !date.empty()) return FailRun(msg::DatesInOtherOrder, date);
  const TextLine columns = RowColumns();
  IncomingLedger ledger;
  importFile.readAsOthersWrite();
  while (importFile.nextLine()) {
    if (!importFile.holdsData()) continue;
    importFile.unread.reset();
    TransactionVc head{};
    TransactionVc::Row row;
    InitRegisterRow(row, TransactionRow::account);
    const bool hasHead = ReadHead(head);
    ReadColumns(importFile, columns, &row);
    const TransactionVc &before = ledger.collected();
    const bool isRead = !importFile.unread || IsTextType(importFile.unread->field->type);
    if (!hasHead || !isRead || row.Account.empty())
      ledger.leaveOutLine(importFile.lineNumber());
    else
      ledger.collect(head, row, head.Number == before.Number && head.SourceType == before.SourceType);
  }
  ledger.storeCollected();
}
