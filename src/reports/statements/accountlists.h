// Lists of accounts or rows, such as `3000:3999, -3500`, which the rows of statements and formulas consist of.
#pragma once

#include "registers/AccountVc.h"

#include <functional>
#include <vector>

struct ListTerm {
  std::string_view code;
  std::string signs; // the signs before `code`, without blanks

  bool isSubtracted() const { return signs.ends_with('-'); }
};
// Splits a list into its terms. Signs at the end of the list become a term without a code.
std::vector<ListTerm> TermsOf(std::string_view list);

// Calls `take` for the accounts of the list, in its order; an account that is listed twice comes twice. `3999:3000`
// goes downwards, and `3000:` goes up to the last account. A full stop behind an account is ignored, and so is the code
// that follows it.
void ForAccountsIn(std::string_view list, const std::function<void(const AccountVc &, bool subtracted)> &take);
