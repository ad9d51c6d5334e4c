// Reads lists of accounts, such as `3000:3999, -3500`: the accounts 3000 to 3999 without 3500. Financial statements and
// formulas add up the accounts in such lists. A row of a statement can also list other rows, by their numbers.
#pragma once

#include "registers/AccountVc.h"

#include <functional>
#include <vector>

struct ListTerm {
  std::string_view code;
  std::string signs; // the signs before `code`, without blanks

  bool isSubtracted() const { return signs.ends_with('-'); }
};
// Splits a list into codes, each with the signs before it: `3000:3999` gives `3000` and `3999` with the sign `:`. If
// the list ends with signs, they are returned without a code.
std::vector<ListTerm> TermsOf(std::string_view list);

// Calls `take` for each account of the list, in the order of the list, and twice if an account is listed twice.
// `subtracted` is true if the list has a minus before the account. `3999:3000` goes downwards, and `3000:` goes up to
// the last account. In `3000.12`, the `.12` is ignored.
void ForAccountsIn(std::string_view list, const std::function<void(const AccountVc &, bool subtracted)> &take);
