// What the stock module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"
#include "ledger/actions.h"
#include "ledger/workouts.h"
#include "windows/events.h"

std::span<const RegisterRules> ItemRules();
std::span<const RegisterRules> GoodsReceiptRules();
std::span<const RegisterRules> ShipmentRules();
std::span<const RegisterRules> StockMovementRules();
std::span<const RegisterRules> ProductionRules();

std::span<const RecordAction> ShipmentActions();
std::span<const RecordAction> GoodsReceiptActions();

std::span<const RecordWork> ShipmentWorks();
std::span<const RecordWork> GoodsReceiptWorks();

std::span<const WindowRules> StockWindowRules();
std::span<const WindowRules> GoodsReceiptWindowRules();
