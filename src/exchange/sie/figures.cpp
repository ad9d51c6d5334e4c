// Stores the balances and the monthly amounts of a SIE file. Only the difference between the file and the company's
// books is stored. So nothing changes if the same file is imported again.
#include "definitions/language.h"
#include "exchange/months.h"
#include "exchange/sie/books.h"
#include "ledger/books/balances.h"
#include "messages/Import.h"
#include "registers/AccountVc.h"
#include "texts/AccountingFiles.h"
#include "values/AccountKind.h"

#include <ranges>

namespace {

using namespace texts::AccountingFiles;

m4val SumOf(const AmountsByAccount &amounts) {
  m4val sum;
  for (const m4val &amount : amounts | std::views::values) sum += amount;
  return sum;
}

m4val AmountOf(const AmountsByAccount &amounts, const std::string &account) {
  const auto found = amounts.find(account);
  return found == amounts.end() ? m4val() : found->second;
}

AccountSums SumsOf(const std::string &account) { return AccountSums({.account = account}); }

// If 2024 is imported after 2025, the opening balances of 2025 already contain the amounts of 2024. This class corrects
// them, so that no amount counts twice.
class LaterOpenings {
public:
  explicit LaterOpenings(const DateRange &year) {
    const str255 comment = GetLangText(OpeningBalancesOfSie);
    std::vector<Record<AccAmountVc>> records;
    for (auto &record : Walk<AccAmountVc>())
      if (record->Comment == comment.view() && record->TransDate >= year.first &&
          !IsDateLocked(record->TransDate, AccAmountVc::number))
        records.push_back(record);
    // Remembers the balances at the beginning of each later year: storeAnew() restores them after the import.
    for (const auto &record : records)
      if (record->TransDate >= year.last) balances_.try_emplace(record->TransDate);
    for (auto &[date, balances] : balances_)
      for (auto &account : Walk<AccountVc>())
        if (account->AccType < AccountKind::income)
          balances[account->AccNumber.str()] = SumsOf(account->AccNumber.str()).upTo(date).net();
    for (const auto &record : records)
      for (const AccAmountVc::Row &row : record.rows())
        if (const auto found = balances_.find(record->TransDate); found != balances_.end())
          found->second[row.Account.str()] = SumsOf(row.Account.str()).upTo(record->TransDate).net();
    // Deletes the old opening balances: the file has new ones for `year`, and storeAnew() stores those of later years.
    for (const auto &record : records) DeleteRecordById(record);
  }

  // Restores the balances with which the years after the imported one begin.
  void storeAnew(IncomingLedger &ledger) {
    for (auto &[date, lacking] : balances_) {
      for (auto &[account, amount] : lacking) amount -= SumsOf(account).upTo(date).net();
      ledger.storeAmounts(date, GetLangText(OpeningBalancesOfSie), lacking);
    }
  }

private:
  // The opening balances of the years after the imported one, as they were before the import. The key is their date.
  std::map<tLongDate, AmountsByAccount> balances_;
};

class Figures {
public:
  Figures(const SieFile &file, IncomingLedger &ledger) : file_(file), ledger_(ledger) {
    // Makes an entry for each account in the file, even if the file has no amount for it. Files leave out zeros, so a
    // missing amount means 0.
    for (const std::string &account : file.accounts | std::views::keys)
      isResult_[account] = Find<AccountVc>(account)->AccType >= AccountKind::income;
    for (const SieYear &year : file.years | std::views::values)
      for (const AmountsByAccount *balances : {&year.opening, &year.closing})
        for (const std::string &account : *balances | std::views::keys) isResult_[account] = false;
    for (const SieYear &year : file.years | std::views::values)
      for (const std::string &account : year.results | std::views::keys) isResult_[account] = true;
  }

  void open(const SieYear &year, const tLongDate &date) {
    AmountsByAccount lacking;
    for (const auto &[account, isResult] : isResult_)
      if (!isResult)
        lacking[account] = AmountOf(year.opening, account) - SumsOf(account).before(year.dates.first).net();
    ledger_.storeAmounts(date, GetLangText(OpeningBalancesOfSie), lacking);
  }

  // Stores the monthly amounts and the balances of a year.
  void storeYear(const SieYear &year, bool followsClosedYear) {
    for (auto [last, lacking] : year.months) {
      for (auto &[account, amount] : lacking) amount -= SumsOf(account).between(MonthOf(last).first, last).net();
      storeMovements(year, last, MovementsOfMonth, std::move(lacking));
    }
    if (year.dates.first.empty()) return;
    // Opening balances are usually stored on the day before the year begins. But if the file has closing balances for
    // that day, they must not change. Then the first day of the year is used.
    if (!year.opening.empty()) open(year, followsClosedYear ? year.dates.first : DateAddDays(year.dates.first, -1));
    if (year.hasClosingFigures()) storeMovements(year, year.dates.last, MovementsOfYear, lackingAtEnd(year));
  }

  void tellDifferences(const SieYear &year) const {
    Mentions accounts;
    for (const auto &[account, amount] : lackingAtEnd(year))
      if (!amount.isZero()) accounts.add(account);
    accounts.tell(msg::BalancesDiffer);
  }

private:
  AmountsByAccount lackingAtEnd(const SieYear &year) const {
    const auto [first, last] = year.dates;
    AmountsByAccount lacking;
    for (const auto &[account, isResult] : isResult_)
      lacking[account] = isResult ? AmountOf(year.results, account) - SumsOf(account).between(first, last).net()
                                  : AmountOf(year.closing, account) - SumsOf(account).upTo(last).net();
    return lacking;
  }

  // Stores the amounts as a transaction. If the file has only some of the accounts, debit and credit are not equal.
  // Then the amounts are stored as account amounts (`AccAmountVc`), which need not balance.
  void storeMovements(const SieYear &year, const tLongDate &date, int text, AmountsByAccount amounts) {
    std::erase_if(amounts, [](const auto &amount) { return amount.second.isZero(); });
    if (amounts.empty()) return;
    const bool addsUp = year.hasClosingFigures() && SumOf(year.opening) == SumOf(year.closing) + SumOf(year.results);
    const bool isPartial = !SumOf(amounts).isZero() && (addsUp || &year != &file_.years.at(0));
    if (isPartial || amounts.size() > mostTransactionRows)
      return ledger_.storeAmounts(date, GetLangText(text), amounts);

    Record<TransactionVc> transaction;
    transaction->Number = -1;
    transaction->RegDate = transaction->TransDate = date;
    transaction->TransText = GetLangText(text);
    for (const auto &[account, amount] : amounts)
      AddRow(*transaction, AccountRow(account, amount, Find<AccountVc>(account)->Comment));
    StoreInYearOfFile(file_, ledger_, transaction);
  }

  const SieFile &file_;
  IncomingLedger &ledger_;
  std::map<std::string, bool> isResult_; // for each account in the file: whether it is an income or cost account
};

} // namespace

void StoreBooks(const SieFile &file, IncomingLedger &ledger) {
  const SieYear &year = file.years.at(0), &before = file.years.at(-1);
  const bool hasFigures = !year.opening.empty() || year.hasClosingFigures(), hasDates = !year.dates.first.empty();
  if (hasFigures && !hasDates) TellAtImportEnd(msg::SectionsNotImported, "#IB, #UB, #RES (#RAR 0?)");
  std::optional<LaterOpenings> later;
  if (hasFigures && hasDates) later.emplace(year.dates);

  Figures figures(file, ledger);
  if (file.type == 4) {
    StoreVouchers(file, ledger);
    if (later) figures.open(year, DateAddDays(year.dates.first, -1));
  } else {
    const bool closesYearBefore = before.hasClosingFigures() && !before.dates.first.empty();
    if (closesYearBefore || !before.months.empty()) figures.storeYear(before, false);
    figures.storeYear(year, closesYearBefore);
  }
  if (!later) return;
  if (year.hasClosingFigures()) figures.tellDifferences(year);
  later->storeAnew(ledger);
}
