// Settings that are used to post documents must name existing accounts and VAT codes. Fields that are not needed may be
// empty.
#pragma once

#include "database/records/rules.h"
#include "ledger/money/vat.h"
#include "messages/Common.h"
#include "registers/AccountVc.h"

#include <algorithm>

// The index of the first row that repeats the code of an earlier row; -1 if all codes differ.
template <class Row, std::size_t N> int FindRepeatedCode(std::span<Row> rows, Str<N> Row::*code) {
  for (std::size_t row = 1; row < rows.size(); row++)
    if (std::ranges::count(rows.first(row), rows[row].*code, code)) return static_cast<int>(row);
  return -1;
}

inline bool IsUnknownAccount(const Str<10> &account) { return !account.empty() && !Exists<AccountVc>(account); }

// Returns 0, or the error for a field that has an unknown account.
template <auto... Accounts, class Row> int CheckAccountsOf(const Row &settings, int row) {
  for (const auto account : {Accounts...})
    if (IsUnknownAccount(settings.*account)) return SetRowError(msg::UnknownAccount, row, account, settings.*account);
  return 0;
}
template <auto... Accounts, class Row> int CheckAccountsInRows(std::span<Row> rows) {
  for (int row = 0; row < std::ssize(rows); row++)
    if (const int error = CheckAccountsOf<Accounts...>(rows[row], row)) return error;
  return 0;
}

// The first stored code that is in use, but missing in the new rows; empty if there is none.
template <class Row, std::size_t N, class Used>
Str<N> FindRemovedCode(std::span<Row> rows, Str<N> Row::*code, const Used &isUsed) {
  for (const Row &stored : SettingsRows<Row>())
    if (!(stored.*code).empty() && !std::ranges::count(rows, stored.*code, code) && isUsed(stored.*code))
      return stored.*code;
  return {};
}

// Returns 0, or the error for a field whose account or VAT code does not exist. Checks the fields in `accounts`, and
// the VAT codes for each kind of sale or purchase.
template <class S> int CheckAccountsAndVatCodes(const S &settings, std::initializer_list<Str<10> S::*> accounts) {
  for (const auto account : accounts)
    if (IsUnknownAccount(settings.*account)) return SetFieldError(msg::UnknownAccount, account, settings.*account);
  for (const auto code : {&S::VATCode0, &S::VATCode1, &S::VATCode2})
    if (!(settings.*code).empty() && !VatCodeExists(settings.*code))
      return SetFieldError(msg::UnknownCode, code, settings.*code);
  return 0;
}
