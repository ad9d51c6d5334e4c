// What the contracts module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"
#include "ledger/actions.h"

std::span<const RegisterRules> ContractRules();

std::span<const RecordAction> ContractActions();
