// JoinSales() registers the rules, record actions, jobs and commands of the sales module.
#pragma once

#include "database/network/requests.h"
#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinSales();

std::span<const RegisterRules> CustomerRules();
std::span<const RegisterRules> ActivityRules();
std::span<const RegisterRules> QuotationRules();
std::span<const RegisterRules> OrderRules();
std::span<const RegisterRules> InvoiceRules();
std::span<const RegisterRules> ReceiptRules();
std::span<const RegisterRules> SalesTypingRules(); // run when a field is typed; ReceiptRules() has those of receipts

std::span<const SettingsRules> SalesSettingsRules();
std::span<const SettingsRules> VatCodeRules();

std::span<const RecordAction> ActivityActions();
std::span<const RecordAction> InvoiceActions();
std::span<const RecordAction> ReceiptActions();

std::span<const WindowRules> SalesWindowRules();
std::span<const WindowRules> ReceiptWindowRules();

std::span<const RecordWork> SalesFollowUps();
std::span<const RecordWork> ReceiptWorks();

std::span<const Run> SalesMaintenances();

std::span<const ClassCommand> SalesCommands();

std::span<const Request> CreditRequests();
