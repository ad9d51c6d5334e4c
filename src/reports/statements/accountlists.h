// The lists in which rows of statements and formulas name accounts and other rows: `3000:3999, -3500`.
#pragma once

#include "registers/AccountVc.h"

#include <functional>
#include <vector>

struct ListTerm {
  std::string_view code;
  std::string signs; // those that stand before it, without blanks

  bool isSubtracted() const { return signs.ends_with('-'); }
};
// Signs at the end of the list are a term without a code.
std::vector<ListTerm> TermsOf(std::string_view list);

// The accounts of the list in its order, each as often as it is named. `3999:3000` goes downwards, `3000:` to the last
// account, and what follows an account behind a full stop counts for nothing.
void ForAccountsIn(std::string_view list, const std::function<void(const AccountVc &, bool subtracted)> &take);
