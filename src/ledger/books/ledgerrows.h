// Functions that add rows to ledger transactions and simulations. Documents are posted with them (posting.h).
#pragma once

#include "core/m4val.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <optional>

// What a row has besides its account and amount.
struct LedgerRow {
  // The objects of the row, such as a cost centre or a project. If not set, the amount may be added to an existing row
  // with any objects.
  std::optional<std::string_view> objects = {};
  // For an amount that belongs to the whole document, such as an exchange gain: the objects of the document. The row
  // gets only those whose type the settings demand on its account, for example the department.
  std::optional<std::string_view> about = {};
  std::string_view vatCode = {}, text = {};
  m4val quantity = m4val::blank();
  // The amount in the currency of the document. If `currency` is empty, `inCurrency` and `rate` are ignored.
  m4val inCurrency = m4val::blank();
  std::string_view currency = {};
  m4val rate = m4val::blank();
  bool ownRow = false; // never added to an existing row
};

// Adds an amount to an account: a debit if it is above 0, a credit if below. If there is a row with the same account,
// objects, VAT code, currency and rate, the amount is added to that row: a debit of 100 and a credit of 30 make a debit
// of 70. Does nothing without an account or an amount.
void AddAmount(TransactionVc &transaction, std::string_view account, const m4val &amount, const LedgerRow &row = {});
void AddAmount(SimulationVc &simulation, std::string_view account, const m4val &amount, const LedgerRow &row = {});

// Cancels the other transaction: adds its rows with debit and credit exchanged. Then removes all rows in which neither
// debit nor credit is left.
void AddReversedRows(TransactionVc &transaction, const TransactionVc &other);
