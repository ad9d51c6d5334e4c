// Autotransactions: the user types a code in place of an account, and gets several rows, such as those for VAT.
#pragma once

#include "core/m4val.h"
#include "core/text.h"

#include <optional>
#include <vector>

// A row of a document, with the fields that a posting template (autotransaction) reads or fills in.
struct AutoRow {
  Str<10> account;
  Str<60> objects, text;
  Str<2> vatCode;
  m4val debit = m4val::blank(), credit = m4val::blank();
  bool balances = false;     // its amount was calculated to balance the document
  bool vatOfAccount = false; // vatCode comes from the account; a VAT code of the document takes precedence

  m4val net() const { return debit - credit; }
};

struct AutoRows {
  std::vector<AutoRow> rows;
  bool replaceAbove = false; // rows[0] replaces the previous row of the document
  int unfinished = -1;       // first row that the user has to complete; -1: none
  bool needsAccount = false; // whether row `unfinished` lacks its account (true) or its amount (false)
};

// Returns the rows that replace the code, or nothing if it is unknown.
// `above`: the previous row of the document. `difference`: all debits of the document less its credits.
std::optional<AutoRows> ExpandAutoTransaction(std::string_view code, const AutoRow *above, m4val difference);
