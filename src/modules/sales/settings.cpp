// The settings that sales are posted with name only accounts and VAT codes that exist. What is not needed may stay empty.
#include "blocks/SalesAccBlock.h"
#include "ledger/books/settingschecks.h"
#include "modules/sales/door.h"

namespace {

int CheckSalesAccounts(SalesAccBlock &settings) {
  using S = SalesAccBlock;
  return CheckAccountsAndVatCodes(settings, {&S::ARAcc,         &S::RoundAcc,     &S::WriteOffAcc,  &S::DiscAcc,
                                             &S::VATCorrAcc,    &S::CashAcc,      &S::DiscVATAcc,   &S::FeeAcc,
                                             &S::GainAcc,       &S::LossAcc,      &S::RecRoundAcc,  &S::StockAcc,
                                             &S::GoodsInAcc,    &S::CostAcc,      &S::SalesAcc0,    &S::SalesAcc1,
                                             &S::SalesAcc2,     &S::OnAccAcc,     &S::StockDiffAcc, &S::ExtraCostAcc1,
                                             &S::ExtraCostAcc2, &S::ExtraCostAcc3});
}

} // namespace

std::span<const SettingsRules> SalesSettingsRules() {
  static const SettingsRules rules[] = {BlockRules<SalesAccBlock>{.check = CheckSalesAccounts}};
  return rules;
}
