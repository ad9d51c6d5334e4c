// What the company enters in the ledger itself: salaries, taxes, capital.
#include "demo.h"
#include "ledger/newrecords.h"
#include "registers/TransactionVc.h"

#include <map>

static std::map<int, std::map<std::string, m4val>> vat; // by quarter and account

void NoteVAT(const tLongDate &day, const char *account, const m4val &sum) { vat[(day.month - 1) / 3][account] += sum; }

static std::multimap<tLongDate, Record<TransactionVc>> transactions;
void Post(const tLongDate &day, const char *text, const std::vector<Posting> &postings) {
  if (day > today) return;
  Record<TransactionVc> transaction;
  transaction->RegDate = transaction->TransDate = day;
  transaction->TransText = text;
  transaction->Sign = "DEMO";
  for (const auto &[account, sum] : postings) {
    if (sum.isZero()) continue;
    TransactionVc::Row row;
    InitRegisterRow(row, 1);
    row.Account = account;
    row.Debit = sum.isNegative() ? m4val::blank() : sum;
    row.Credit = sum.isNegative() ? -sum : m4val::blank();
    AddRow(*transaction, row);
  }
  transactions.emplace(day, transaction);
}
void StoreTransactions() {
  for (auto &[day, transaction] : transactions) {
    transaction->Number = Number<TransactionVc>();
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
  for (int quarter = 0; quarter < 4; quarter++) {
    std::vector<Posting> postings;
    m4val due;
    for (const auto &[account, sum] : vat[quarter]) {
      const bool output = account < "2640";
      postings.push_back({account.c_str(), output ? sum : -sum});
      due += output ? sum : -sum;
    }
    postings.push_back({"2650", -due});
    const int month = 3 * quarter + 3;
    Post({static_cast<std::int16_t>(DaysInMonth(year, month)), static_cast<std::int16_t>(month), year},
         "VAT of the quarter", postings);
    if (month < 11) Post(Day(month + 2, 12), "VAT paid", {{"2650", due}, {"1930", -due}});
  }
}
