#include "modules/cashregister/door.h"

void JoinCashRegister() {
  AddRules(CashRules());
  AddWindowRules(CashWindowRules());
  AddRecordCommands(CashCommands());
}
