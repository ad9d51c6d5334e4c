// The door of bank statements, and the tables that it hands in.
//
// A statement that was imported is a bank transaction with a row for each of its lines, and each line is a record of its own
// too. A row of a ledger transaction names the line that it accounts for, and both of them then name that transaction.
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
