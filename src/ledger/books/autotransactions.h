// Autotransactions: rows that the user gets by typing a code in place of an account, such as the VAT of the row above
// and its counter account.
#pragma once

#include "core/m4val.h"
#include "core/text.h"

#include <optional>
#include <vector>

// A row of the document in which the user types the code, such as a transaction.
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
  bool replaceAbove = false; // rows[0] replaces the document's row above the one with the code
  int unfinished = -1;       // the first row that the user still has to fill in, -1 for none
  bool needsAccount = false; // the unfinished row lacks its account; false: it lacks its amount
};

// Returns nothing if there is no autotransaction with this code. `above` is the row above the code. `difference` is the
// sum of all debits in the document less its credits.
std::optional<AutoRows> ExpandAutoTransaction(std::string_view code, const AutoRow *above, m4val difference);
