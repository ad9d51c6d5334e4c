// The rows of ledger records that rules make. Documents use Posting (posting.h), which is made of this.
#pragma once

#include "core/m4val.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <optional>

// What a row has beside its account and amount.
struct LedgerRow {
  std::optional<std::string_view> objects = {}; // none: joins a row with any objects
  // What a document books by itself, such as an exchange difference, is about these objects. The row has those of a type that
  // the settings demand on its account.
  std::optional<std::string_view> about = {};
  std::string_view vatCode = {}, text = {};
  m4val quantity = m4val::blank();
  // The same amount in the currency of the document. Without one, amount and rate are left out.
  m4val inCurrency = m4val::blank();
  std::string_view currency = {};
  m4val rate = m4val::blank();
  bool ownRow = false; // never joined to another one
};

// Puts an amount on an account: debit above 0, credit below. It joins the row that has the same account, objects, VAT
// code, currency and rate; what is left there stands on one side only. No account or no amount: nothing happens.
void AddAmount(TransactionVc &transaction, std::string_view account, const m4val &amount, const LedgerRow &row = {});
void AddAmount(SimulationVc &simulation, std::string_view account, const m4val &amount, const LedgerRow &row = {});

// Takes back what another transaction did, as far as the two do not cancel out.
void AddReversedRows(TransactionVc &transaction, const TransactionVc &other);
