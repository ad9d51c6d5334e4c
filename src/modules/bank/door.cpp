#include "modules/bank/door.h"

void JoinBank() {
  AddRules(BankStatementRules());
  AddRules(BankLinkRules());
  AddActions(BankActions());
  AddWindowRules(BankWindowRules());
  AddRecordCommands(BankCommands());
}
