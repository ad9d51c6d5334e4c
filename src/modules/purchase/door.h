// JoinPurchase() registers the rules, record actions, jobs and commands of the purchase module.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinPurchase();

std::span<const RegisterRules> SupplierRules();
std::span<const RegisterRules> PurchaseOrderRules();
std::span<const RegisterRules> PurchaseInvoiceRules();
std::span<const RegisterRules> SupplierPaymentRules();
std::span<const RegisterRules> ExpenseRules();
std::span<const RegisterRules> PersonPaymentRules();
std::span<const RegisterRules> ItemSupplierRules();
std::span<const SettingsRules> PurchaseSettingsRules();

std::span<const RecordAction> PurchaseInvoiceActions();
std::span<const RecordAction> SupplierPaymentActions();
std::span<const RecordAction> ExpenseActions();
std::span<const RecordAction> PersonPaymentActions();
std::span<const RecordAction> PurchaseOrderActions();
std::span<const RecordAction> OrderingActions();
std::span<const RecordWork> PurchaseOrderWorks();

std::span<const Run> OrderingMaintenances();
std::span<const Run> ItemSupplierMaintenances();
std::span<const Run> OrderingJobs();
std::span<const Run> PaymentProposalJobs();

std::span<const WindowRules> CostWindowRules();
std::span<const WindowRules> PaymentWindowRules();
std::span<const WindowRules> PurchaseOrderWindowRules();
std::span<const WindowRules> OrderingWindowRules();
std::span<const WindowRules> PaymentProposalWindowRules();

std::span<const ClassCommand> PurchaseCommands();
