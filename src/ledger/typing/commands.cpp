// What Print and the items of their own menus do in the windows of the ledger.
#include "windows/frame/commands.h"
#include "core/services.h"
#include "ledger/door.h"
#include "ledger/records/actionnumbers.h"
#include "registers/BankLineVc.h"
#include "registers/BankTransVc.h"
#include "windows/classes.h"
#include "windows/records/records.h"

using namespace command;

namespace {

// What the bank did is booked only once.
template <class T, auto Booked> void BookFromBank(Window window) {
  if (!IsStored(window) || Shown<T>(window).*Booked) return desktop->machine.beep();
  const Window transaction = OpenWindowOfClass(TransactionClass, {.another = true});
  if (transaction) NewRecordCommand(transaction);
}

} // namespace

std::span<const ClassCommand> LedgerCommands() {
  using namespace CreateFrom;
  static const ClassCommand commands[] = {
      {TransactionListClass, printItem, Act{RecordActions::listTransaction}},
      {TransactionClass, printItem, Document{25}},
      {SimulationListClass, printItem, Act{RecordActions::listSimulation}},
      {SimulationListClass, 1, Act{RecordActions::simulationToTransaction}},
      {SimulationClass, printItem, Document{122}},
      {BudgetClass, 1, WorkOut{budgetSpread}},
      {RevBudgetClass, 1, WorkOut{revisedBudgetSpread}},
      {BankTransClass, 1, BookFromBank<BankTransVc, &BankTransVc::Posted>},
      {BankLineClass, 1, BookFromBank<BankLineVc, &BankLineVc::Linked>},
      {BankTransListClass, 1, Act{RecordActions::settleBankTransaction}},
      {BankLineListClass, 1, Act{RecordActions::settleBankLine}},
      {UserListClass, 1, Open{SessionPickClass}},
  };
  return commands;
}
