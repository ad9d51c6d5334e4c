// Adds debits and credits to a ledger transaction, for example when an invoice is posted.
#pragma once

#include "core/m4val.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <optional>

// Details of an amount that is added to a transaction. Without `objects` and `about`, it may be added to an existing
// row with any cost centre.
struct LedgerRow {
  // Cost centres and projects that the row gets in any case.
  std::optional<std::string_view> objects = {};
  // Cost centres and projects that the row gets only if the settings require them on its account.
  std::optional<std::string_view> about = {};
  std::string_view vatCode = {}, text = {};
  m4val quantity = m4val::blank();
  // The amount in the currency of the document. If `currency` is empty, `inCurrency` and `rate` are ignored.
  m4val inCurrency = m4val::blank();
  std::string_view currency = {};
  m4val rate = m4val::blank();
  bool ownRow = false; // never added to an existing row
};

// Adds an amount to an account: a debit if it is above 0, a credit if below. Does nothing without an account.
void AddAmount(TransactionVc &transaction, std::string_view account, const m4val &amount, const LedgerRow &row = {});
void AddAmount(SimulationVc &simulation, std::string_view account, const m4val &amount, const LedgerRow &row = {});

// Cancels `other`: adds its amounts with debit and credit exchanged. Removes rows that have no amount left.
void AddReversedRows(TransactionVc &transaction, const TransactionVc &other);
