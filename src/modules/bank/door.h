// JoinBank() registers the business rules, record actions and commands for bank statements with the program.
//
// An imported statement is a bank transaction (BankTransVc) with a row for each line, and each line is also a record of
// its own (BankLineVc). A row of a ledger transaction names the bank line that it accounts for. The bank line and the
// row of the statement then name that ledger transaction.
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
