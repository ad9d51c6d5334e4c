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

MovedBetweenYears::MovedBetweenYears() {
  for (auto &amounts : Walk<AccAmountVc>())
    if (AreFromSie(*amounts))
      for (const AccountEntry &entry : EntriesOf(*amounts))
        days_[amounts->TransDate][std::string(entry.account)] += entry.net();
  // The first opening balances of a company add up to zero. They can be exported as a voucher, so they are not needed
  // here. Later ones contain the result of the year before, and do not add up to zero.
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
