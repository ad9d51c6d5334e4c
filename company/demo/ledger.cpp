// What the company enters in the ledger itself: salaries, taxes, capital.
#include "demo.h"
#include "ledger/ledgerrows.h"
#include "ledger/lookups.h"
#include "ledger/periods.h"
#include "registers/TransactionVc.h"

#include <map>

static Record<TransactionVc> TransactionOf(const tLongDate &day, std::string_view text,
                                           const std::vector<Entry> &entries) {
  Record<TransactionVc> transaction;
  transaction->TransDate = day;
  transaction->TransText = text;
  for (const auto &[account, sum] : entries) AddAmount(*transaction, account, sum, {.text = GetAccountName(account)});
  return transaction;
}

void PostDocument(std::int16_t source, std::int32_t number, const tLongDate &day, std::string_view text,
                  const std::vector<Entry> &entries) {
  auto transaction = TransactionOf(day, text, entries);
  transaction->SourceType = source;
  transaction->Number = number;
  StoreRecord(transaction);
}

// They get their numbers at the end, in the order of their days.
static std::multimap<tLongDate, Record<TransactionVc>> transactions;
void Post(const tLongDate &day, const char *text, const std::vector<Entry> &entries) {
  if (day <= today) transactions.emplace(day, TransactionOf(day, text, entries));
}

void StoreTransactions() {
  for (auto &[day, transaction] : transactions) {
    transaction->SourceType = FiscalYearHandle(day);
    transaction->Number = Number<TransactionVc>();
    StoreRecord(transaction);
  }
  for (auto &transaction : Walk<TransactionVc>()) { // not the day on which this runs
    transaction->RegDate = transaction->TransDate;
    transaction->Sign = "DEMO";
    StoreRecord(transaction);
  }
}

void PaySalaries(int month) {
  const m4val salaries = month < 4   ? 64000
                         : month < 8 ? 96500
                                     : 92000,
              tax = M4ValRound(salaries * m4val("0.29"), 0), contributions = M4ValRound(salaries * m4val("0.3142"), 0);
  Post(Day(month, 25), "Salaries", {{"7210", salaries}, {"2710", -tax}, {"1930", tax - salaries}});
  Post(Day(month, 25), "Social contributions", {{"7510", contributions}, {"2731", -contributions}});
  if (month < 12)
    Post(Day(month + 1, 12), "Tax and contributions paid",
         {{"2710", tax}, {"2731", contributions}, {"1930", -tax - contributions}});
}

void SettleVAT() {
  std::map<std::string, m4val> quarters[4]; // what each account has got
  const auto note = [&](const Record<TransactionVc> &transaction) {
    for (const TransactionVc::Row &row : transaction.rows())
      if (row.Account.view().starts_with("26"))
        quarters[(transaction->TransDate.month - 1) / 3][row.Account.str()] += row.Debit - row.Credit;
  };
  for (auto &transaction : Walk<TransactionVc>()) note(transaction);
  for (const auto &[day, transaction] : transactions) note(transaction);

  for (int quarter = 0; quarter < 4; quarter++) {
    std::vector<Entry> entries;
    m4val due;
    for (const auto &[account, sum] : quarters[quarter]) {
      entries.push_back({account.c_str(), -sum});
      due -= sum;
    }
    entries.push_back({"2650", -due});
    const int month = 3 * quarter + 3;
    Post({static_cast<std::int16_t>(DaysInMonth(year, month)), static_cast<std::int16_t>(month), year},
         "VAT of the quarter", entries);
    if (month < 11) Post(Day(month + 2, 12), "VAT paid", {{"2650", due}, {"1930", -due}});
  }
}
