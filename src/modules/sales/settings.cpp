// The settings that sales are posted with name only accounts and VAT codes that exist. What is not needed may stay empty.
#include "blocks/SalesAccBlock.h"
#include "ledger/money/vat.h"
#include "messages.h"
#include "modules/sales/door.h"
#include "registers/AccountVc.h"

#include <algorithm>

namespace {

bool IsUnknown(const Str<10> &account) { return !account.empty() && !Exists<AccountVc>(account); }

int CheckSalesAccounts(SalesAccBlock &settings) {
  using S = SalesAccBlock;
  for (const auto account :
       {&S::ARAcc, &S::RoundAcc, &S::WriteOffAcc, &S::DiscAcc, &S::VATCorrAcc, &S::CashAcc, &S::DiscVATAcc, &S::FeeAcc,
        &S::GainAcc, &S::LossAcc, &S::RecRoundAcc, &S::StockAcc, &S::GoodsInAcc, &S::CostAcc, &S::SalesAcc0,
        &S::SalesAcc1, &S::SalesAcc2, &S::OnAccAcc, &S::StockDiffAcc})
    if (IsUnknown(settings.*account)) return SetFieldError(msg::UnknownAccount, account, settings.*account);
  for (const auto code : {&S::VATCode0, &S::VATCode1, &S::VATCode2})
    if (!(settings.*code).empty() && !VatCodeExists(settings.*code))
      return SetFieldError(msg::UnknownCode, code, settings.*code);
  return 0;
}

int CheckVatCodes(std::span<VATCodesBlock> codes) {
  for (int i = 0; i < std::ssize(codes); i++) {
    const VATCodesBlock &code = codes[i];
    const auto again = std::ranges::find(codes.begin() + i + 1, codes.end(), code.VATCode, &VATCodesBlock::VATCode);
    if (again != codes.end())
      return SetRowError(msg::CodeInUse, static_cast<int>(again - codes.begin()), &VATCodesBlock::VATCode,
                         code.VATCode);
    for (const auto account : {&VATCodesBlock::OutputVATAcc, &VATCodesBlock::InputVATAcc, &VATCodesBlock::ExtraAcc})
      if (IsUnknown(code.*account)) return SetRowError(msg::UnknownAccount, i, account, code.*account);
  }
  return 0;
}

} // namespace

std::span<const SettingsRules> SalesSettingsRules() {
  static const SettingsRules rules[] = {
      BlockRules<SalesAccBlock>{.check = CheckSalesAccounts},
      BlockRowRules<VATCodesBlock>{.check = CheckVatCodes},
  };
  return rules;
}
