// JoinContracts() registers the business rules, record actions, jobs and commands of the contracts module with the
// program.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinContracts();

std::span<const RegisterRules> ContractRules();

std::span<const RecordAction> ContractActions();
std::span<const RecordAction> ContractWindowActions();

std::span<const ClassCommand> ContractCommands();
std::span<const WindowRules> ContractWindowRules();
