// JoinCashRegister() hands the rules and commands of cash in and cash out to the parts of the program that run them.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"

void JoinCashRegister();

std::span<const RegisterRules> CashRules();

std::span<const ClassCommand> CashCommands();
