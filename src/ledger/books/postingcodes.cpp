// Checks that the accounts and cost centres in items, suppliers and the like exist, as they are used for postings
// later. If a field was not changed, it is not checked.
#include "blocks/AccConvBlock.h"
#include "database/records/rules.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/door.h"
#include "messages/Common.h"
#include "registers/AccountVc.h"
#include "registers/AssetVc.h"
#include "registers/CounterVc.h"
#include "registers/CustAccVc.h"
#include "registers/CustCatVc.h"
#include "registers/CustVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"
#include "registers/LocationVc.h"
#include "registers/PayBracketVc.h"
#include "registers/PayTypeVc.h"
#include "registers/PriceVc.h"
#include "registers/SuppCatVc.h"
#include "registers/SupplierVc.h"
#include "registers/UserVc.h"

namespace {

using IsKnown = bool (*)(std::string_view account);
bool IsAccount(std::string_view account) { return Exists<AccountVc>(account); }
// Whether the text is an account, or a code of the settings AccConvBlock, which list an account for each kind of sale.
bool IsSalesAccount(std::string_view account) {
  return IsAccount(account) || FindSettings(&AccConvBlock::Code, account);
}

// Makes the rule for one register from its fields with account codes. The fields of one call share
// the test `isKnown` and must have the same type, as the loop puts them into one list.
template <class T, IsKnown isKnown, auto... Accounts> RegisterRules Naming() {
  return Rules<T>{.validate = [](T &record, const T *stored, Occasion) {
    for (const auto account : {Accounts...}) {
      const Str<10> &named = record.*account;
      // An empty field is allowed. A new record has no `stored`, so each filled field is tested.
      // An unchanged code passes even if its account is gone by now, so the rest of such a record
      // can still be edited.
      if (named.empty() || (stored && stored->*account == named) || isKnown(named)) continue;
      return SetFieldError(msg::UnknownAccount, account, named);
    }
    return 0;
  }};
}

template <class T> RegisterRules NamingObjects() {
  return Rules<T>{.validate = [](T &record, const T *stored, Occasion) {
    // The list is compared as a whole: if one object is added, the old ones are checked again,
    // too.
    if (stored && stored->Objects == record.Objects) return 0;
    if (const int error = CheckObjectsExist(record)) return error;
    // CheckObjectTypes() has already shown its message, so only the field is passed on, with 0 as
    // the message.
    return CheckObjectTypes(record.Objects) ? 0 : SetFieldError(0, &T::Objects);
  }};
}

} // namespace

std::span<const RegisterRules> PostingCodeRules() {
  // Static because the returned span only points to the array. A register can have several
  // entries: ItemGroupVc has two, as its sales account may also be a code of AccConvBlock, while
  // its cost and stock accounts must be accounts.
  static const RegisterRules rules[] = {
      Naming<AccountVc, IsAccount, &AccountVc::NextAcc>(),
      Naming<CounterVc, IsAccount, &CounterVc::AccNumber>(),
      Naming<CustAccVc, IsAccount, &CustAccVc::AccNumber>(),
      Naming<CustCatVc, IsAccount, &CustCatVc::ARAcc>(),
      Naming<ItemGroupVc, IsAccount, &ItemGroupVc::CostAcc, &ItemGroupVc::StockAcc>(),
      Naming<ItemGroupVc, IsSalesAccount, &ItemGroupVc::SalesAcc>(),
      Naming<ItemVc, IsSalesAccount, &ItemVc::SalesAcc>(),
      Naming<LocationVc, IsAccount, &LocationVc::StockAcc>(),
      Naming<PayBracketVc, IsAccount, &PayBracketVc::DebitAcc, &PayBracketVc::CreditAcc>(),
      Naming<PayTypeVc, IsAccount, &PayTypeVc::DebitAcc, &PayTypeVc::CreditAcc>(),
      Naming<PriceVc, IsSalesAccount, &PriceVc::SalesAcc>(),
      Naming<SuppCatVc, IsAccount, &SuppCatVc::CredAccount>(),
      Naming<SupplierVc, IsAccount, &SupplierVc::PurchAcc, &SupplierVc::CredAccount>(),
      Naming<UserVc, IsAccount, &UserVc::AccNumber>(),
      NamingObjects<AssetVc>(),
      NamingObjects<CustVc>(),
      NamingObjects<ItemVc>(),
      NamingObjects<PayTypeVc>(),
      NamingObjects<SupplierVc>(),
      NamingObjects<UserVc>(),
  };
  return rules;
}
