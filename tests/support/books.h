// Prepares the company of a test for bookkeeping: two fiscal years, a VAT code, a few accounts, and the ledger's rules.
//
//   Company company; // or OpenWindows windows;
//   Books books;
#pragma once

#include "blocks/FiscalYearsBlock.h"
#include "blocks/VATCodesBlock.h"
#include "ledger/door.h"
#include "registers/AccountVc.h"
#include "registers/TransactionVc.h"
#include "support/company.h"
#include "support/values.h"
#include "values/AccountKind.h"

#include <string>
#include <vector>

class Books {
public:
  Books() {
    for (const auto rules : {AccountRules, TransactionRules, BookingRules}) AddRules(rules());
    AddRules(LedgerSettingsRules());
    AddActions(TransactionActions());
    AddActions(BookingActions());
    FiscalYearsBlock years[] = {{.YearCode = "2004", .StartDate = D(2004, 1, 1), .EndDate = D(2004, 12, 31)},
                                {.YearCode = "2005", .StartDate = D(2005, 1, 1), .EndDate = D(2005, 12, 31)}};
    StoreBlock(FiscalYearsBlock::number, years, sizeof years);
    VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25}};
    StoreBlock(VATCodesBlock::number, codes, sizeof codes);
    addAccount("1510", "Receivables");
    addAccount("1910", "Cash");
    addAccount("2440", "Payables", AccountKind::liability);
    addAccount("2610", "VAT on sales", AccountKind::liability);
    addAccount("3010", "Sales", AccountKind::income);
    addAccount("4010", "Purchases", AccountKind::cost);
  }

  static void addAccount(std::string_view number, std::string_view name = {}, int kind = AccountKind::asset) {
    Record<AccountVc> account;
    account->AccNumber = number;
    account->Comment = name;
    account->AccType = static_cast<std::int16_t>(kind);
    StoreRecord(account);
  }
};

// Returns a row that debits the account, or credits it when `amount` is negative.
inline TransactionVc::Row OnAccount(std::string_view account, const m4val &amount, std::string_view objects = {}) {
  TransactionVc::Row row = {.RowKind = 1, .Account = account, .Objects = objects};
  row.Qty = row.CurDebit = row.CurCredit = row.ExchRate = row.Debit = row.Credit = Blank;
  (amount.isNegative() ? row.Credit : row.Debit) = M4ValAbs(amount);
  return row;
}
inline Record<TransactionVc> NewTransaction(const tLongDate &date, std::initializer_list<TransactionVc::Row> rows) {
  Record<TransactionVc> transaction;
  transaction->Number = -1;
  transaction->TransDate = date;
  for (const auto &row : rows) AddRow(*transaction, row);
  return transaction;
}

// Returns each row as text, such as `1510 debit 100.00`. A row with an object and an amount in another currency is
// `3010/OSLO USD -10.00 credit 95.00`.
inline std::vector<std::string> RowsAsText(const TransactionVc &transaction) {
  std::vector<std::string> texts;
  for (const auto &row : RowsOf(transaction)) {
    std::string text = row.Account.str();
    if (!row.Objects.empty()) text += "/" + row.Objects.str();
    if (!row.CurncyCode.empty())
      text += " " + row.CurncyCode.str() + " " + M4ValToText(row.CurDebit - row.CurCredit, 2).str();
    texts.push_back(text + (row.Debit.isBlank() ? " credit " : " debit ") +
                    M4ValToText(row.Debit.isBlank() ? row.Credit : row.Debit, 2).str());
  }
  return texts;
}
