// What the ledger exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"
#include "ledger/actions.h"
#include "ledger/workouts.h"
#include "output/runs.h"
#include "windows/events.h"

std::span<const RegisterRules> AccountRules();
std::span<const RegisterRules> TransactionRules();
std::span<const RegisterRules> QuantityRules(); // after those of the documents that are counted
std::span<const RegisterRules> BookingRules();  // after those of the records that are booked
std::span<const RegisterRules> DraftsOnlyRules();
std::span<const RegisterRules> AutoTransactionRules();
std::span<const RegisterRules> BudgetRules();
std::span<const RegisterRules> LedgerSetupRules();
std::span<const RegisterRules> UserRules();

std::span<const SettingsRules> LedgerSettingsRules();

std::span<const RecordAction> TransactionActions();
std::span<const RecordAction> BookingActions();

std::span<const WindowRules> EntryWindowRules();
std::span<const WindowRules> PickWindowRules();
std::span<const WindowRules> SessionWindowRules();
std::span<const WindowRules> TransactionWindowRules();
std::span<const WindowRules> BudgetWindowRules();

std::span<const RecordWork> BudgetWorks();

std::span<const Run> BudgetMaintenances();
std::span<const Run> PostingMaintenances();
