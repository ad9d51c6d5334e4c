#include "modules/cashregister/door.h"

void JoinCashRegister() {
  AddRules(CashRules());
  AddRecordCommands(CashCommands());
}
