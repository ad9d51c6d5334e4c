// The settings that sales are posted with name only accounts and VAT codes that exist. What is not needed may stay empty.
#include "blocks/SalesAccBlock.h"
#include "ledger/books/settingschecks.h"
#include "ledger/money/vat.h"
#include "messages/Common.h"
#include "modules/sales/door.h"
#include "registers/AccountVc.h"
#include "registers/ExpenseVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PurchInvVc.h"
#include "texts/SalesDocuments.h"

#include <algorithm>

namespace {

int CheckSalesAccounts(SalesAccBlock &settings) {
  using S = SalesAccBlock;
  return CheckAccountsAndVatCodes(settings, {&S::ARAcc, &S::RoundAcc, &S::WriteOffAcc, &S::DiscAcc, &S::VATCorrAcc,
                                             &S::CashAcc, &S::DiscVATAcc, &S::FeeAcc, &S::GainAcc, &S::LossAcc,
                                             &S::RecRoundAcc, &S::StockAcc, &S::GoodsInAcc, &S::CostAcc, &S::SalesAcc0,
                                             &S::SalesAcc1, &S::SalesAcc2, &S::OnAccAcc, &S::StockDiffAcc});
}

template <class T> bool IsApprovedWith(const T &document, std::string_view code) {
  return document.OKFlag && std::ranges::any_of(RowsOf(document), [&](const auto &row) { return row.VATCode == code; });
}
template <class T> bool HasApprovedWith(std::string_view code) {
  for (auto &document : Walk<T>())
    if (IsApprovedWith(*document, code)) return true;
  return false;
}

// What has been approved is printed and credited by the rate of its code.
bool ChangesApproved(const VATCodesBlock &code) {
  const VATCodesBlock *stored = FindSettings(&VATCodesBlock::VATCode, code.VATCode);
  return stored && !HaveSameRates(*stored, code) &&
         (HasApprovedWith<InvoiceVc>(code.VATCode) || HasApprovedWith<PurchInvVc>(code.VATCode) ||
          HasApprovedWith<ExpenseVc>(code.VATCode));
}

int CheckVatCodes(std::span<VATCodesBlock> codes) {
  for (int i = 0; i < std::ssize(codes); i++) {
    const VATCodesBlock &code = codes[i];
    const auto again = std::ranges::find(codes.begin() + i + 1, codes.end(), code.VATCode, &VATCodesBlock::VATCode);
    if (again != codes.end())
      return SetRowError(msg::CodeInUse, static_cast<int>(again - codes.begin()), &VATCodesBlock::VATCode,
                         code.VATCode);
    if (ChangesApproved(code))
      return SetRowError(texts::SalesDocuments::VATCodeInUse, i, &VATCodesBlock::NetPrc, code.VATCode);
    for (const auto account : {&VATCodesBlock::OutputVATAcc, &VATCodesBlock::InputVATAcc, &VATCodesBlock::ExtraAcc})
      if (IsUnknownAccount(code.*account)) return SetRowError(msg::UnknownAccount, i, account, code.*account);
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
