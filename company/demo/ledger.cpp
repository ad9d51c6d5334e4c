// Transactions that the company enters in the ledger directly: taxes, capital, depreciation.
#include "demo.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/transactions.h"
#include "ledger/money/lookups.h"
#include "modules/assets/depreciation.h"
#include "registers/TransactionVc.h"

#include <map>

static Record<TransactionVc> TransactionOf(const tLongDate &day, std::string_view text,
                                           const std::vector<Entry> &entries) {
  Record<TransactionVc> transaction;
  transaction->TransDate = day;
  transaction->TransText = text;
  for (const auto &[account, sum, department] : entries)
    AddAmount(*transaction, account, sum, {.objects = department, .text = GetAccountName(account)});
  return transaction;
}

// Post collects the transactions here. StoreTransactions stores them at the end, sorted by date, so that their numbers
// are in the same order as their dates.
static std::multimap<tLongDate, Record<TransactionVc>> transactions;
TransactionVc *Post(const tLongDate &day, const char *text, const std::vector<Entry> &entries) {
  return day <= today ? &*transactions.emplace(day, TransactionOf(day, text, entries))->second : nullptr;
}

void StoreTransactions() {
  for (auto &[day, transaction] : transactions) {
    PostSalariesBefore(day);
    transaction->Number = -1;
    if (StoreLedgerTransaction(transaction)) std::exit(1);
  }
  PostSalariesBefore(today);
  for (auto &transaction : Walk<TransactionVc>()) { // RegDate is the real date, on which the demo company is made
    transaction->RegDate = transaction->TransDate;
    transaction->Sign = "DEMO";
    StoreRecord(transaction);
  }
}

// Pays an instalment of the loan (ten years at 6% interest), and posts the depreciation of the assets. The transaction
// names the period that was written off, so that the program asks before it writes off the same months again.
void CloseQuarter(int lastMonth) {
  const tLongDate last = Day(lastMonth, DaysInMonth(year, lastMonth));
  const m4val instalment = 15000, interest = (600000 - instalment * (lastMonth / 3 - 1)) * m4val("0.015");
  Post(WorkdayBy(last), "Instalment and interest",
       {{"2350", instalment}, {"8410", interest}, {"1930", -instalment - interest}});
  std::vector<Entry> entries;
  const tLongDate first = Day(lastMonth - 2, 1);
  const auto depreciation = PostingsOfDepreciation({}, {first, last});
  for (const SimulationVc::Row &row : depreciation.simulations.at(0).rows())
    entries.push_back({row.Account.str(), row.Debit - row.Credit});
  if (TransactionVc *posted = Post(last, "Depreciation of the quarter", entries))
    posted->DeprStart = first, posted->DeprEnd = last;
}

// The postings of deliveries have no department. These transactions move their cost to the wholesale department.
void ChargeDeliveriesToWholesale() {
  std::map<tLongDate, m4val> months; // by the last day of the month
  for (auto &transaction : Walk<TransactionVc>()) {
    const int month = transaction->TransDate.month;
    for (const TransactionVc::Row &row : transaction.rows())
      if (row.Account == "4010" && row.Objects.empty())
        months[std::min(Day(month, DaysInMonth(year, month)), today)] += row.Debit - row.Credit;
  }
  for (const auto &[day, cost] : months)
    Post(day, "Deliveries of the month", {{"4010", cost, "WHOLE"}, {"4010", -cost}});
}

// A simulation, not a transaction: the auditor has not approved the amounts yet.
void SimulateHolidayPay() {
  Record<SimulationVc> simulation;
  simulation->SerNr = Number<SimulationVc>();
  simulation->TransDate = Day(12, 31);
  simulation->Comment = "Holiday pay earned in the year";
  simulation->Sign = "DEMO";
  const struct {
    const char *text, *cost, *debt;
    int sum;
  } earned[] = {{"Holiday pay", "7290", "2920", 58000}, {"Social contributions", "7519", "2941", 18224}};
  for (const auto &[text, cost, debt, sum] : earned) {
    AddAmount(*simulation, cost, sum, {.text = text});
    AddAmount(*simulation, debt, -sum, {.text = text});
  }
  StoreRecord(simulation);
}

// Pays the VAT of each quarter. Does not clear the VAT accounts, as the VAT report of the quarter would then be empty.
void SettleVAT() {
  m4val due[4];
  const auto note = [&](const Record<TransactionVc> &transaction) {
    for (const TransactionVc::Row &row : transaction.rows())
      if (row.Account.view().starts_with("26")) due[(transaction->TransDate.month - 1) / 3] += row.Credit - row.Debit;
  };
  for (auto &transaction : Walk<TransactionVc>()) note(transaction);
  for (const auto &[day, transaction] : transactions) note(transaction);

  for (int quarter = 0; quarter < 3; quarter++)
    Post(Workday(Day(3 * quarter + 5, quarter == 1 ? 17 : 12)), "VAT paid",
         {{"2650", due[quarter]}, {"1930", -due[quarter]}});
}
