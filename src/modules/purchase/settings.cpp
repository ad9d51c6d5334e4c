// The check of the accounts that purchases are posted with.
#include "blocks/PurchAccBlock.h"
#include "ledger/books/settingschecks.h"
#include "modules/purchase/door.h"

namespace {

int CheckPurchaseAccounts(PurchAccBlock &settings) {
  using S = PurchAccBlock;
  return CheckAccountsAndVatCodes(settings, {&S::CredAcc, &S::DiscAcc, &S::DiscVATAcc, &S::CashAcc, &S::InVATAcc,
                                             &S::FeeAcc, &S::GainAcc, &S::LossAcc, &S::RoundAcc, &S::RevVATAcc,
                                             &S::PrepayAcc, &S::PrelCredAcc});
}

} // namespace

std::span<const SettingsRules> PurchaseSettingsRules() {
  static const SettingsRules rules[] = {BlockRules<PurchAccBlock>{.check = CheckPurchaseAccounts}};
  return rules;
}
