// Commands in the windows of cash in and cash out: Print, and the items of each window's own menu.
#include "classes/cash.h"
#include "ledger/records/actionnumbers.h"
#include "lists/documents.h"
#include "modules/cashregister/door.h"

using namespace command;

std::span<const ClassCommand> CashCommands() {
  static const ClassCommand commands[] = {
      {CashInListClass, printItem, Act{RecordActions::printCashIn}},
      {CLInDClass, printItem, Document{DocType::cashIn}},
      {CashOutListClass, printItem, Act{RecordActions::printCashOut}},
      {CashOutClass, printItem, Document{DocType::cashOut}},
  };
  return commands;
}
