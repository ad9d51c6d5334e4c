// What the purchase module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"

std::span<const RegisterRules> SupplierRules();
std::span<const RegisterRules> PurchaseOrderRules();
std::span<const RegisterRules> PurchaseInvoiceRules();
std::span<const RegisterRules> SupplierPaymentRules();
std::span<const RegisterRules> ExpenseRules();
