// Business rules of bank transactions and their lines. Their links to ledger transactions are only changed by
// links.cpp, never by a user or a client.
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "modules/bank/door.h"
#include "registers/BankLineVc.h"
#include "registers/BankTransVc.h"

namespace {

void Unlink(BankTransVc &statement) {
  for (BankTransVc::Row &row : RowsOf(statement)) row.RefNumber = row.RefSourceType = 0;
}
void Unlink(BankLineVc &line) { line.RefNumber = line.RefSourceType = line.Linked = 0; }

int ValidateBankTransaction(BankTransVc &statement, const BankTransVc *stored, Occasion) {
  return stored && stored->Posted ? 0 : CheckNumber(statement, stored);
}

void BeginBankTransaction(BankTransVc &statement) {
  BlankAmounts(statement);
  TakeNumberAway(statement);
}

void CopyBankTransaction(BankTransVc &statement) {
  Unlink(statement);
  TakeNumberAway(statement);
}

void TakeRate(BankTransVc &statement, const BankTransVc &, FieldRef) {
  statement.ExchRate = GetExchangeRate(statement.CurncyCode, statement.TransDate);
}

void KeepRowLinks(const BankTransVc &stored, BankTransVc &statement) {
  KeepInRows(stored, statement, &BankTransVc::Row::RefNumber, &BankTransVc::Row::RefSourceType);
}

void KeepLink(const BankLineVc &stored, BankLineVc &line) {
  Keep(stored, line, &BankLineVc::RefNumber, &BankLineVc::RefSourceType, &BankLineVc::Linked);
}

// Only the user knows on which accounts a bank statement or line has to be posted. So this only shows a reminder, or
// beeps if it is posted already.
ActionResult RemindToBook(bool isBooked, std::string_view reminder) {
  if (isBooked)
    desktop->machine.beep();
  else
    ShowValueMessage(reminder);
  return ActionResult::done;
}

} // namespace

std::span<const RegisterRules> BankStatementRules() {
  static const RegisterRules rules[] = {
      Rules<BankTransVc>{
          .validate = ValidateBankTransaction,
          .beforeInsert = Unlink,
          .keep = KeepRowLinks,
          .defaults = BeginBankTransaction,
          .resetDuplicate = CopyBankTransaction,
          .typed = TakeRate,
          .typedFields = {&BankTransVc::TransDate, &BankTransVc::CurncyCode},
      },
      Rules<BankLineVc>{.beforeInsert = Unlink, .keep = KeepLink, .resetDuplicate = Unlink},
  };
  return rules;
}

std::span<const RecordAction> BankActions() {
  static const RecordAction actions[] = {
      Action<BankTransVc>{.number = RecordActions::settleBankTransaction,
                          .run =
                              [](BankTransVc &statement, Recid) {
                                return RemindToBook(statement.Posted,
                                                    "Here a new transaction from Bank Transaction should be created");
                              },
                          .whileEdited = Edited::runs},
      Action<BankLineVc>{.number = RecordActions::settleBankLine,
                         .run =
                             [](BankLineVc &line, Recid) {
                               return RemindToBook(
                                   line.Linked, "Here a new transaction from Bank Transaction Row should be created");
                             },
                         .whileEdited = Edited::runs},
  };
  return actions;
}
