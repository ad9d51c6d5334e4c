// Ledger transactions as lines of fields: export 128, as a section or with a line for each row, and import 7, which reads
// the latter.
#include "exchange/backup/sections.h"
#include "exchange/import/import.h"
#include "exchange/ledger/door.h"
#include "exchange/ledger/incoming.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/fixedwidth.h"
#include "exchange/text/form.h"
#include "ledger/books/entries.h"
#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "ledger/records/newrows.h"
#include "reports/ledger/transactions.h"

namespace {

// What a line has behind the fields of its transaction.
TextLine RowColumns() {
  const RowDesc &rows = *DescribeRecord(TransactionVc::number).rows;
  return ParseColumns("Account Objects RowText VATCode Qty Debit Credit CurDebit CurCredit ExchRate CurncyCode",
                      [&](std::string_view name) { return rows.find(name, 1); })
      .front();
}

// Any text can be read as a date, but none with so few digits was written as one.
tLongDate NextDate() {
  const std::string_view text = importFile.field();
  return PStrDigitsOnly(text).size() < 4 ? tLongDate() : TextToDate(text);
}

// False: it has no number or no date.
bool ReadHead(TransactionVc &head) {
  head.Number = ParseDigits(importFile.field()).value_or(-1);
  head.SourceType = SourceTypeFromText(importFile.field());
  head.RegDate = NextDate();
  head.TransText = importFile.field();
  head.TransDate = NextDate();
  head.Reference = importFile.field();
  if (head.TransDate.empty()) head.TransDate = head.RegDate;
  TakeFiscalYear(head);
  return head.Number != -1 && !head.TransDate.empty();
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
