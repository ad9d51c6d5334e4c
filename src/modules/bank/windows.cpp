// Windows of bank statements and their lines. Also checks the number of a bank line that is typed into a ledger
// transaction.
#include "classes/cash.h"
#include "classes/ledger.h"
#include "core/services.h"
#include "ledger/books/references.h"
#include "modules/bank/door.h"
#include "modules/bank/links.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"

namespace {

void Beep() { desktop->machine.beep(); }

// ---- in a ledger transaction ----------------------------------------------------------------------------------------

using Row = TransactionVc::Row;

void CheckBankStatementLink(Window window, const TransactionVc &transaction, FieldRef field, bool changed) {
  if (!changed || field != &Row::BankTransNr || field.row >= std::ssize(RowsOf(transaction))) return;
  Row &row = ShownRows<Row>(window)[field.row];
  if (!NamesBankLine(row)) return;
  InvalidateWindowRecord(window);
  const bool isNew = WindowRecordState(window) == RecordState::newRecord;
  if (const auto line = LineFor(transaction, row)) {
    if (!isNew && row.Debit + row.Credit != line->Sum) Beep();
  } else {
    row.BankTransNr = row.BankLineNr = 0;
    Beep();
  }
}

// ---- statements and their lines -------------------------------------------------------------------------------------

str255 LinkOfRow(Window, BankTransVc &statement, FieldRef cell) {
  const auto rows = RowsOf(statement);
  return cell.isCell() && cell.row < std::ssize(rows) ? TransactionRefText(rows[cell.row]) : str255();
}

void SearchFor(Window, BankLineVc &wanted, FieldRef, std::string_view typed) {
  const BankLineName name = ParseNumberAndLine(typed);
  wanted.BankTransNr = name.number;
  wanted.BankLineNr = name.line;
}

str255 SearchedFor(Window, BankLineVc &wanted, FieldRef) {
  return wanted.BankLineNr == 0 && wanted.BankTransNr != 0 ? IntToText(wanted.BankTransNr)
                                                           : RecordNumberAndLineText(wanted);
}

WindowRules ListOfLines(int windowClass) {
  return WindowRulesFor<BankLineVc>{
      .windowClass = windowClass,
      .searchedFields = [](Window, BankLineVc &) { return 2; },
      .computedText = SearchedFor,
      .storeComputed = SearchFor,
      .computedColumn = RecordNumberAndLineText,
  };
}

// Opens a new ledger transaction, in which the user posts the statement or line. Only beeps if it is posted already.
template <class T, auto Booked> void BookFromBank(Window window) {
  if (!command::IsStored(window) || Shown<T>(window).*Booked) return Beep();
  const Window transaction = OpenWindowOfClass(TransactionClass, {.another = true});
  if (transaction) NewRecordCommand(transaction);
}

} // namespace

std::span<const WindowRules> BankWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<TransactionVc>{.windowClass = TransactionClass, .fieldStored = CheckBankStatementLink},
      WindowRulesFor<BankTransVc>{
          .windowClass = BankTransClass,
          .mayInsertRow = [](Window, BankTransVc &, int) { return false; },
          .mayDeleteRow = [](Window, BankTransVc &, int) { return false; },
          .computedText = LinkOfRow,
      },
      WindowRulesFor<BankLineVc>{
          .windowClass = BankLineClass,
          .computedText = [](Window, BankLineVc &line, FieldRef) { return TransactionRefText(line); },
      },
      ListOfLines(BankLineListClass),
      ListOfLines(BankLinePickClass),
  };
  return rules;
}

std::span<const ClassCommand> BankCommands() {
  static const ClassCommand commands[] = {
      {BankTransClass, 1, BookFromBank<BankTransVc, &BankTransVc::Posted>},
      {BankLineClass, 1, BookFromBank<BankLineVc, &BankLineVc::Linked>},
  };
  return commands;
}
