// Checks the VAT codes in the settings: their percentages, and that a code that is in use is not removed or changed.
#include "modules/sales/vatcodes.h"

#include "blocks/PurchAccBlock.h"
#include "blocks/SalesAccBlock.h"
#include "classes/cash.h"
#include "classes/contracts.h"
#include "classes/ledger.h"
#include "classes/orders.h"
#include "classes/payroll.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "classes/settings.h"
#include "classes/stock.h"
#include "definitions/language.h"
#include "ledger/books/settingschecks.h"
#include "ledger/money/vat.h"
#include "ledger/records/deleting.h"
#include "messages/Common.h"
#include "modules/sales/door.h"
#include "registers/AccountVc.h"
#include "registers/AutoTransVc.h"
#include "registers/CashInVc.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/ExpenseVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ProFormaVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/SimulationVc.h"
#include "registers/SupplierVc.h"
#include "registers/TransactionVc.h"
#include "texts/SalesDocuments.h"

#include <algorithm>

namespace {

// ---- where VAT codes are used ---------------------------------------------------------------------------------------

template <class S> bool IsDefaultIn(std::string_view code) {
  const S &settings = Settings<S>();
  return settings.VATCode0 == code || settings.VATCode1 == code || settings.VATCode2 == code;
}

// The settings and registers that use VAT codes, each with its window. If the user removes a code that is in use, the
// message names this window.
constexpr struct {
  int windowClass;
  bool (*isUsed)(std::string_view code);
} places[] = {
    {SalesAccClass, IsDefaultIn<SalesAccBlock>},
    {PurchAccClass, IsDefaultIn<PurchAccBlock>},
    {AccountListClass, IsUsedIn<AccountVc, &AccountVc::VATCode>},
    {AutoTransListClass, IsUsedIn<AutoTransVc, &AutoTransVc::Row::VATCode>},
    {ItemGroupListClass, IsUsedIn<ItemGroupVc, &ItemGroupVc::VATCode0, &ItemGroupVc::VATCode1, &ItemGroupVc::VATCode2>},
    {ItemListClass, IsUsedIn<ItemVc, &ItemVc::VATCode>},
    {CustomerListClass, IsUsedIn<CustVc, &CustVc::VATCode>},
    {SupplierListClass, IsUsedIn<SupplierVc, &SupplierVc::VATCode>},
    {ContractListClass, IsUsedIn<ContractVc, &ContractVc::FrVATCode, &ContractVc::Row::VATCode>},
    {QuotationListClass, IsUsedIn<QTVc, &QTVc::VATCode, &QTVc::Row::VATCode>},
    {OrderListClass, IsUsedIn<OrderVc, &OrderVc::VATCode, &OrderVc::Row::VATCode>},
    {PurchOrderListClass, IsUsedIn<POVc, &POVc::Row::VATCode>},
    {ProFormaListClass, IsUsedIn<ProFormaVc, &ProFormaVc::Row::VATCode>},
    {InvoiceListClass, IsUsedIn<InvoiceVc, &InvoiceVc::VATCode, &InvoiceVc::FrVATCode, &InvoiceVc::Row::VATCode>},
    {PurchInvoiceListClass, IsUsedIn<PurchInvVc, &PurchInvVc::VATCode, &PurchInvVc::Row::VATCode>},
    {ExpenseListClass, IsUsedIn<ExpenseVc, &ExpenseVc::Row::VATCode>},
    {CashInListClass, IsUsedIn<CashInVc, &CashInVc::VATCode>},
    {SimulationListClass, IsUsedIn<SimulationVc, &SimulationVc::Row::VATCode>},
    {TransactionListClass, IsUsedIn<TransactionVc, &TransactionVc::Row::VATCode>},
};

// Refuses to remove a code that is in use. Documents with an unknown VAT code cannot be approved, and their VAT would
// be worked out with the first code of the settings.
int CheckRemoved(std::span<VATCodesBlock> codes) {
  const auto *place = std::end(places);
  const auto isUsed = [&](std::string_view code) {
    place = std::ranges::find_if(places, [&](const auto &one) { return one.isUsed(code); });
    return place != std::end(places);
  };
  const Str<2> removed = FindRemovedCode(codes, &VATCodesBlock::VATCode, isUsed);
  if (removed.empty()) return 0;
  return SetRowError(texts::SalesDocuments::VATCodeNeeded, 0, &VATCodesBlock::VATCode,
                     removed.str() + ", " + GetWindowDef(place->windowClass).name);
}

// ---- VAT codes of approved documents --------------------------------------------------------------------------------

template <class T> bool HasApprovedWith(std::string_view code) {
  for (auto &document : Walk<T>())
    if (document->OKFlag && Names<&T::Row::VATCode>(*document, code)) return true;
  return false;
}

// ---- the check ------------------------------------------------------------------------------------------------------

// Whether GrossPrc, the VAT in percent of a price with VAT, does not fit NetPrc. A NetPrc of 25 needs a GrossPrc of 20.
bool HasWrongShareOfGross(const VATCodesBlock &code) {
  if (code.GrossPrc.isBlank()) return false;
  // A wrong GrossPrc that is already stored is accepted, as approved documents may use it.
  const VATCodesBlock *stored = FindSettings(&VATCodesBlock::VATCode, code.VATCode);
  if (stored && HaveSameRates(*stored, code)) return false;
  return M4ValAbs(code.GrossPrc - code.NetPrc * 100 / (code.NetPrc + 100)) > m4val("0.01");
}

int CheckCode(const VATCodesBlock &code, int row) {
  // ExtraPrc is not checked, as it may be below 0.
  for (const auto percent : {&VATCodesBlock::NetPrc, &VATCodesBlock::GrossPrc})
    if ((code.*percent).isNegative() || code.*percent > 100)
      return SetRowError(texts::SalesDocuments::NoVATPercentage, row, percent, code.VATCode);
  if (HasWrongShareOfGross(code))
    return SetRowError(texts::SalesDocuments::WrongShareOfGross, row, &VATCodesBlock::GrossPrc, code.VATCode);
  if (ChangesApproved(code))
    return SetRowError(texts::SalesDocuments::VATCodeInUse, row, &VATCodesBlock::NetPrc, code.VATCode);
  return CheckAccountsOf<&VATCodesBlock::OutputVATAcc, &VATCodesBlock::InputVATAcc, &VATCodesBlock::ExtraAcc>(code,
                                                                                                              row);
}

int CheckVatCodes(std::span<VATCodesBlock> codes) {
  if (const int repeated = FindRepeatedCode(codes, &VATCodesBlock::VATCode); repeated >= 0)
    return SetRowError(msg::CodeInUse, repeated, &VATCodesBlock::VATCode, codes[repeated].VATCode);
  for (int row = 0; row < std::ssize(codes); row++)
    if (const int error = CheckCode(codes[row], row)) return error;
  return CheckRemoved(codes);
}

} // namespace

bool HasApprovedDocuments(std::string_view code) {
  return HasApprovedWith<InvoiceVc>(code) || HasApprovedWith<PurchInvVc>(code) || HasApprovedWith<ExpenseVc>(code);
}

bool ChangesApproved(const VATCodesBlock &code) {
  const VATCodesBlock *stored = FindSettings(&VATCodesBlock::VATCode, code.VATCode);
  return stored && !HaveSameRates(*stored, code) && HasApprovedDocuments(code.VATCode);
}

std::span<const SettingsRules> VatCodeRules() {
  static const SettingsRules rules[] = {BlockRowRules<VATCodesBlock>{.check = CheckVatCodes}};
  return rules;
}
