// JoinStock() registers the rules, record actions, jobs and commands of the stock module.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinStock();

std::span<const RegisterRules> ItemRules();
std::span<const RegisterRules> GoodsReceiptRules();
std::span<const RegisterRules> ShipmentRules();
std::span<const RegisterRules> ShippedOrderRules();
std::span<const RegisterRules> StockMovementRules();
std::span<const RegisterRules> StockIssueRules();
std::span<const RegisterRules> ProductionRules();
std::span<const RegisterRules> RecipeRules();

std::span<const RecordAction> ShipmentActions();
std::span<const RecordAction> GoodsReceiptActions();

std::span<const RecordWork> ShipmentWorks();
std::span<const RecordWork> GoodsReceiptWorks();
std::span<const RecordWork> StockMovementWorks();
std::span<const RecordWork> ProductionWorks();

std::span<const Run> CostMaintenances();
std::span<const Run> CostBatchJobs();

std::span<const WindowRules> StockWindowRules();
std::span<const WindowRules> GoodsReceiptWindowRules();

std::span<const ClassCommand> StockCommands();
