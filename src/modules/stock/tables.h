// What the stock module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"

std::span<const RegisterRules> ItemRules();
std::span<const RegisterRules> GoodsReceiptRules();
std::span<const RegisterRules> ShipmentRules();
std::span<const RegisterRules> StockMovementRules();
std::span<const RegisterRules> ProductionRules();
