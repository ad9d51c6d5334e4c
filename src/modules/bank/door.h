// JoinBank() registers the business rules, record actions and commands for bank statements with the program.
//
// A line of an imported statement (BankLineVc) can be linked to a row of a ledger transaction. Each then refers to the
// other.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinBank();

std::span<const RegisterRules> BankStatementRules();
std::span<const RegisterRules> BankLinkRules();
std::span<const RecordAction> BankActions();
std::span<const WindowRules> BankWindowRules();
std::span<const ClassCommand> BankCommands();
