// JoinCashRegister() registers the business rules and commands of the cash register module with the program.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"

void JoinCashRegister();

std::span<const RegisterRules> CashRules();

std::span<const ClassCommand> CashCommands();
