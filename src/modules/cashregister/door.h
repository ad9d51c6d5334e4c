// The door of cash in and cash out, and the tables that it hands in.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"

void JoinCashRegister();

std::span<const RegisterRules> CashRules();

std::span<const ClassCommand> CashCommands();
