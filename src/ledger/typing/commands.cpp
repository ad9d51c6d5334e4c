// What each menu item does in the windows of the ledger.
#include "classes/ledger.h"
#include "classes/system.h"
#include "ledger/door.h"
#include "ledger/records/actionnumbers.h"

using namespace command;

constexpr int wholeTransactions = 25, wholeSimulations = 122; // numbers of the reports that print them

std::span<const ClassCommand> LedgerCommands() {
  using namespace CreateFrom;
  static const ClassCommand commands[] = {
      {TransactionListClass, printItem, Act{RecordActions::listTransaction}},
      {TransactionClass, printItem, Document{wholeTransactions}},
      {SimulationListClass, printItem, Act{RecordActions::listSimulation}},
      {SimulationListClass, 1, Act{RecordActions::simulationToTransaction}},
      {SimulationClass, printItem, Document{wholeSimulations}},
      {BudgetClass, 1, WorkOut{budgetSpread}},
      {RevBudgetClass, 1, WorkOut{revisedBudgetSpread}},
      {UserListClass, 1, Open{SessionPickClass}},
  };
  return commands;
}
