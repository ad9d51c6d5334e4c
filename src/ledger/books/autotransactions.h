// Autotransactions: rows that the user gets by typing a code in place of an account, such as the VAT of the row above
// and its counter account.
#pragma once

#include "core/m4val.h"
#include "core/text.h"

#include <optional>
#include <vector>

// A row of whatever document they are used in.
struct AutoRow {
  Str<10> account;
  Str<60> objects, text;
  Str<2> vatCode;
  m4val debit = m4val::blank(), credit = m4val::blank();
  bool balances = false;     // it has what was lacking
  bool vatOfAccount = false; // the document may have a VAT code that comes before that

  m4val net() const { return debit - credit; }
};

struct AutoRows {
  std::vector<AutoRow> rows;
  bool replaceAbove = false; // the first one takes the place of the row above, the others follow it
  int unfinished = -1;       // the first row that the user still has to fill in, -1 for none
  bool needsAccount = false; // there; else it is the amount
};

// Nothing when there is none with the code. `above` is the row above the code, `difference` what the document has in
// debits less credits.
std::optional<AutoRows> ExpandAutoTransaction(std::string_view code, const AutoRow *above, m4val difference);
