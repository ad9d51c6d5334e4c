/*
 * Cuts a list into codes with their signs, then reads these terms from left to right, joins two of
 * them to a range where a colon stands between, and hands each account found to the caller.
 */
#include "reports/statements/accountlists.h"

#include "database/records/records.h"

#include <algorithm>

std::vector<ListTerm> TermsOf(std::string_view list) {
  constexpr std::string_view between = " *+,-.:;";
  std::vector<ListTerm> terms;
  while (!list.empty()) {
    // std::min() turns "not found" into the end of the list, so signs at the end give a term with
    // an empty code.
    const std::size_t start = std::min(list.find_first_not_of(between), list.size());
    const std::size_t end = std::min(list.find_first_of(between, start), list.size());
    terms.push_back({list.substr(start, end - start), PStrRemoveSpaces(list.substr(0, start)).str()});
    list.remove_prefix(end);
  }
  return terms;
}

static std::vector<AccountVc> AccountsBetween(std::string_view from, std::string_view to) {
  // The walk needs its limits in ascending order, so they are swapped and the result is reversed.
  // An empty `to` is an open end, not a lower code.
  const bool downwards = !to.empty() && PStrCompare(from, to) > 0;
  if (downwards) std::swap(from, to);
  std::vector<AccountVc> accounts;
  for (auto &account : Walk<AccountVc>().within(from, to).breakable()) accounts.push_back(*account);
  if (downwards) std::ranges::reverse(accounts);
  return accounts;
}

void ForAccountsIn(std::string_view list, const std::function<void(const AccountVc &, bool)> &take) {
  const auto terms = TermsOf(list);
  for (auto next = terms.begin(); next != terms.end() && !next->code.empty();) {
    const ListTerm &first = *next++;
    // Skipping the part after the point first lets `3000.12:3999` still be read as a range. In
    // `3000:` the last code is empty, which leaves the range open.
    if (next != terms.end() && next->signs == ".") ++next;
    const std::string_view last = next != terms.end() && next->signs == ":" ? next++->code : first.code;
    for (const AccountVc &account : AccountsBetween(first.code, last)) take(account, first.isSubtracted());
  }
}
