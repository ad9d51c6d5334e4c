// The settings that documents are posted with name only accounts and VAT codes that exist. What is not needed may stay
// empty.
#pragma once

#include "database/records/rules.h"
#include "ledger/money/vat.h"
#include "messages/Common.h"
#include "registers/AccountVc.h"

inline bool IsUnknownAccount(const Str<10> &account) { return !account.empty() && !Exists<AccountVc>(account); }

// As a check answers. The settings have a VAT code for each kind of sale or purchase.
template <class S> int CheckAccountsAndVatCodes(const S &settings, std::initializer_list<Str<10> S::*> accounts) {
  for (const auto account : accounts)
    if (IsUnknownAccount(settings.*account)) return SetFieldError(msg::UnknownAccount, account, settings.*account);
  for (const auto code : {&S::VATCode0, &S::VATCode1, &S::VATCode2})
    if (!(settings.*code).empty() && !VatCodeExists(settings.*code))
      return SetFieldError(msg::UnknownCode, code, settings.*code);
  return 0;
}
