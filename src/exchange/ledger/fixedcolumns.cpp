// The rows of ledger transactions in fixed columns: export 163, in lines of 150 or of 260 characters, and import 4,
// which reads the shorter ones.
#include "blocks/CompanyBlock.h"
#include "exchange/import/import.h"
#include "exchange/ledger/door.h"
#include "exchange/ledger/series.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/fixedwidth.h"
#include "ledger/books/entries.h"
#include "ledger/books/objects.h"
#include "registers/ObjectVc.h"
#include "reports/ledger/transactions.h"

namespace {

constexpr std::string_view projectType = "PROJ";

std::string_view SignOf(const m4val &amount) { return amount.isZero() ? " " : amount.isNegative() ? "-" : "+"; }

void WritePlainLine(const TransactionVc &transaction, const TransactionVc::Row &row) {
  const m4val amount = row.Debit - row.Credit;
  FixedLine line;
  line.zeros(transaction.Number, 10).text(DateToYYMMDD(transaction.TransDate));
  line.left(row.Account, 11).left(row.Objects, 32).left(row.RowText, 30);
  line.text(SignOf(amount)).cents(M4ValAbs(amount), 14).blanks(3).cents(M4ValAbs(amount), 14);
  line.left(Settings<CompanyBlock>().PostGiro, 14).blanks(15).write();
}

// Writes the first project among the objects into a column of its own, and all other objects into another column.
void WriteLineWithProject(const TransactionVc &transaction, const TransactionVc::Row &row) {
  str255 others;
  Str<20> project;
  for (const Str<20> &object : ObjectsIn(row.Objects))
    if (project.empty() && Find<ObjectVc>(object)->OTCode == projectType)
      project = object;
    else
      PStrAppendItem(others, object, str255::capacity);

  const m4val amount = row.Debit - row.Credit;
  FixedLine line;
  line.text("TKA").text(DateToDDMMYYYY(transaction.TransDate)).text("02").zeros(transaction.Number, 6).zeros(6);
  line.zeros(row.Account, 6).left(others, 8).left(project, 8).blanks(6).zeros(4);
  line.text(SignOf(amount)).cents(M4ValAbs(amount), 16).blanks(1).zeros(15).left(transaction.TransText, 72);
  line.zeros(16).blanks(35).zeros(15).blanks(1).zeros(15).blanks(16).write();
}

void ReadPlainLine(std::string_view line, IncomingLedger &ledger) {
  const auto number = ParseDigits(ColumnText(line, 1, 10));
  const tLongDate date = ParseYYMMDD(ColumnText(line, 11, 16));
  const str255 account = UpcasePStr(PStrRemoveSpaces(ColumnText(line, 17, 26)));
  const auto amount = ParseCents(ColumnText(line, 91, 104));
  if (!number || date.empty() || account.empty() || !amount || line.size() < 104)
    return ledger.leaveOutLine(importFile.lineNumber());

  auto row = AccountRow(account, line[89] == '+' ? *amount : -*amount, PStrTrimRight(line.substr(59, 30)));
  row.Objects = UpcasePStr(PStrRemoveSpaces(ColumnText(line, 28, 57)));
  const bool goesOn = *number == ledger.collected().Number && date == ledger.collected().TransDate;
  ledger.collect({.Number = *number, .RegDate = date, .TransDate = date}, row, goesOn);
}

} // namespace

void ExportLedgerFixedWidth(const RcVc &spec) {
  const auto writeLine = spec.Opt3 ? WriteLineWithProject : WritePlainLine;
  ForAskedTransactions(spec, TransactionOrder::byNumber, [&](const TransactionVc &transaction, Recid) {
    for (const TransactionVc::Row &row : RowsOf(transaction))
      if (Counts(row)) writeLine(transaction, row);
    ShowExported(transaction.Number);
  });
  RepLineFeedOne();
}

// An empty line ends the data. Lines after it are left out, and named in a message.
void ImportFixedColumnLedger(const RcVc &spec) {
  const bool isLongLayout = spec.Opt3; // only the export has the long layout: it cannot be imported
  if (isLongLayout) return;
  importFile.readAsOthersWrite();
  IncomingLedger ledger;
  IncomingSeries series(ledger, IncomingSeries::Known::byNumber);
  ledger.collectInto([&](Record<TransactionVc> transaction) { series.add(std::move(transaction)); });
  while (importFile.nextRecord()) ReadPlainLine(importFile.restOfLine(), ledger);
  ledger.storeCollected();
  series.storeOthers();
  while (importFile.nextLine())
    if (importFile.holdsData()) ledger.leaveOutLine(importFile.lineNumber());
}
