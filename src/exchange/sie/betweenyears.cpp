#include "exchange/sie/betweenyears.h"

#include "database/records/records.h"
#include "definitions/language.h"
#include "ledger/books/entries.h"
#include "texts/AccountingFiles.h"

#include <numeric>
#include <ranges>

static bool AreFromSie(const AccAmountVc &amounts) {
  return amounts.Comment == GetLangText(texts::AccountingFiles::OpeningBalancesOfSie).view();
}

// A voucher has to add up to zero. The opening balances that came from SIE files do not always do so. Finds the days on
// which they don't: these amounts cannot be exported as vouchers.
MovedBetweenYears::MovedBetweenYears() {
  for (auto &amounts : Walk<AccAmountVc>())
    if (AreFromSie(*amounts))
      for (const AccountEntry &entry : EntriesOf(*amounts))
        days_[amounts->TransDate][std::string(entry.account)] += entry.net();
  std::erase_if(days_, [](const auto &day) {
    const auto sums = day.second | std::views::values;
    return std::accumulate(sums.begin(), sums.end(), m4val()).isZero();
  });
}

bool MovedBetweenYears::has(const AccAmountVc &amounts) const {
  return AreFromSie(amounts) && days_.contains(amounts.TransDate);
}

m4val MovedBetweenYears::on(const tLongDate &day, std::string_view account) const {
  const auto amounts = days_.find(day);
  if (amounts == days_.end()) return {};
  const auto found = amounts->second.find(account);
  return found == amounts->second.end() ? m4val() : found->second;
}
