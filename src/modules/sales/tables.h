// What the sales module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"
#include "ledger/actions.h"
#include "ledger/workouts.h"
#include "output/runs.h"
#include "windows/events.h"

std::span<const RegisterRules> CustomerRules();
std::span<const RegisterRules> QuotationRules();
std::span<const RegisterRules> OrderRules();
std::span<const RegisterRules> InvoiceRules();
std::span<const RegisterRules> ReceiptRules();

std::span<const SettingsRules> SalesSettingsRules();

std::span<const RecordAction> CustomerActions();
std::span<const RecordAction> InvoiceActions();
std::span<const RecordAction> ReceiptActions();

std::span<const WindowRules> SalesWindowRules();
std::span<const WindowRules> ReceiptWindowRules();

std::span<const RecordWork> SalesFollowUps();
std::span<const RecordWork> ReceiptWorks();

std::span<const Run> SalesMaintenances();
