// Fixture: a company with books (support/books.h) that exports and imports them. It writes dates as 2005-03-31.
#pragma once

#include "blocks/FormatsBlock.h"
#include "exchange/ledger/door.h"
#include "exchange/sie/door.h"
#include "files.h"
#include "ledger/books/balances.h"
#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "ledger/records/periods.h"
#include "support/books.h"

#include <gmock/gmock.h>

struct LedgerFiles : TextFiles {
  Books books;

  LedgerFiles() {
    JoinLedgerFiles();
    JoinSieFiles();
    import(AsFile("sysformat\n2|1|1|1|-|.| \n"));
  }

  static void book(const tLongDate &date, std::initializer_list<TransactionVc::Row> rows, std::string_view text = {},
                   std::int16_t source = 0, std::int32_t number = -1) {
    auto transaction = NewTransaction(date, rows);
    transaction->RegDate = date;
    transaction->TransText = text;
    transaction->SourceType = source;
    transaction->Number = number;
    ASSERT_EQ(StoreLedgerTransaction(transaction), 0);
  }

  // The change of each account between two days, as texts such as `1910 100.00`. Accounts without a change are left
  // out.
  static std::vector<std::string> moved(const tLongDate &first, const tLongDate &last) {
    std::vector<std::string> sums;
    for (auto &account : Walk<AccountVc>())
      if (const m4val sum = AccountSums({.account = account->AccNumber}).between(first, last).net(); !sum.isZero())
        sums.push_back(account->AccNumber.str() + " " + M4ValToText(sum, 2).str());
    return sums;
  }
  static std::vector<std::string> balances(const tLongDate &day) { return moved(D(1980, 1, 1), day); }

  // All ledger transactions as texts such as `2005.1 Its text`: number and text.
  static std::vector<std::string> transactions() {
    std::vector<std::string> names;
    for (auto &transaction : Walk<TransactionVc>())
      names.push_back(TransactionNumberText(*transaction).str() + " " + transaction->TransText.str());
    return names;
  }
};
