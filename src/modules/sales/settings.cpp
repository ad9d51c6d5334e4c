// Checks the settings for posting sales. Accounts and VAT codes must exist, but fields that are not needed may stay
// empty. The payment terms for down payments and for interest invoices must not be those of credit notes.
#include "blocks/DownPaymentBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/books/settingschecks.h"
#include "modules/sales/door.h"
#include "modules/sales/saleschecks.h"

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

template <auto Terms, class S> int CheckTermsOfSettings(S &settings) {
  const Str<2> &terms = settings.*Terms;
  return terms.empty() || !AreCreditTerms(terms) ? 0 : SetFieldError(msg::TermsForCreditNotes, Terms, terms);
}

} // namespace

std::span<const SettingsRules> SalesSettingsRules() {
  static const SettingsRules rules[] = {
      BlockRules<SalesAccBlock>{.check = CheckSalesAccounts},
      BlockRules<DownPaymentBlock>{.check = CheckTermsOfSettings<&DownPaymentBlock::PayDeal>},
      BlockRules<InterestBlock>{.check = CheckTermsOfSettings<&InterestBlock::IntPayDeal>},
  };
  return rules;
}
