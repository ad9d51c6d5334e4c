// JoinLedger() makes the ledger's business rules, record actions, windows and requests known to the program. It is
// called once, at the start.
#pragma once

#include "database/network/requests.h"
#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinLedger();

// JoinLedger does not register these two tables and LockedPeriodRules. app/wiring.cpp does it later, as they have to
// run after the business rules of the modules.
std::span<const RegisterRules> QuantityRules();
std::span<const RegisterRules> BookingRules();

std::span<const RegisterRules> AccountRules();
std::span<const RegisterRules> TransactionRules();
std::span<const RegisterRules> AmountTextRules();
std::span<const RegisterRules> AutoTransactionRules();
std::span<const RegisterRules> BudgetRules();
std::span<const RegisterRules> CodeRules();
std::span<const RegisterRules> CountedAnewRules();
std::span<const RegisterRules> LedgerSetupRules();
std::span<const RegisterRules> LockedPeriodRules();
std::span<const RegisterRules> PostingCodeRules();
std::span<const RegisterRules> RowRecipeRules();
std::span<const RegisterRules> UserRules();

std::span<const SettingsRules> AmountTextSettings();
std::span<const SettingsRules> CountedAnewSettings();
std::span<const SettingsRules> LedgerSettingsRules();

std::span<const RecordAction> TransactionActions();
std::span<const RecordAction> BookingActions();

std::span<const WindowRules> EntryWindowRules();
std::span<const WindowRules> PickWindowRules();
std::span<const WindowRules> SessionWindowRules();
std::span<const WindowRules> TransactionWindowRules();
std::span<const WindowRules> BudgetWindowRules();
std::span<const WindowRules> SettingsWindowRules();

std::span<const RecordWork> BudgetWorks();

std::span<const Run> BudgetMaintenances();
std::span<const Run> PostingMaintenances();
std::span<const Run> ClearingMaintenances();

std::span<const ClassCommand> LedgerCommands();

// Requests are calls that a client sends to its server. Each table is defined beside the functions that send them.
std::span<const Request> LoginRequests();
std::span<const Request> BusinessRequests();
std::span<const Request> PriceRequests();
std::span<const Request> RateRequests();
std::span<const Request> PickListRequests();
std::span<const Request> WorkRequests();
std::span<const Request> ActionRequests();
