// Functions with which rules add rows to ledger records. The postings of documents (posting.h) are made with them.
#pragma once

#include "core/m4val.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <optional>

// What a row has besides its account and amount.
struct LedgerRow {
  std::optional<std::string_view> objects = {}; // not set: the amount may be added to a row with any objects
  // The objects of the document, for amounts that no row of it has, such as an exchange gain. The new ledger row only
  // gets the objects whose type the settings demand on its account.
  std::optional<std::string_view> about = {};
  std::string_view vatCode = {}, text = {};
  m4val quantity = m4val::blank();
  // The amount of the row in the currency of the document. Without `currency`, amount and rate are left out.
  m4val inCurrency = m4val::blank();
  std::string_view currency = {};
  m4val rate = m4val::blank();
  bool ownRow = false; // never added to an existing row
};

// Adds an amount to an account: a debit if it is above 0, a credit if below. If there is a row with the same account,
// objects, VAT code, currency and rate, the amount is added to that row, which then has either a debit or a credit.
// Does nothing without an account or an amount.
void AddAmount(TransactionVc &transaction, std::string_view account, const m4val &amount, const LedgerRow &row = {});
void AddAmount(SimulationVc &simulation, std::string_view account, const m4val &amount, const LedgerRow &row = {});

// Adds the rows of the other transaction with debit and credit exchanged. Rows that become zero are removed.
void AddReversedRows(TransactionVc &transaction, const TransactionVc &other);
