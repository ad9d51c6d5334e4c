// Codes of payment terms, categories, groups, price lists and the like cannot be deleted while other records use them.
// Otherwise invoices would get wrong terms, accounts, prices or discounts, without any message.
#include "ledger/records/codesinuse.h"

#include "blocks/DownPaymentBlock.h"
#include "blocks/InterestBlock.h"
#include "ledger/door.h"
#include "ledger/money/terms.h"
#include "ledger/records/deleting.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/CustCatVc.h"
#include "registers/CustVc.h"
#include "registers/DelModeVc.h"
#include "registers/DelTermsVc.h"
#include "registers/DiscMatrixVc.h"
#include "registers/EmplTypeVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PercentRuleVc.h"
#include "registers/PersPayVc.h"
#include "registers/PriceFormulaVc.h"
#include "registers/PriceListVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/QtyLevelVc.h"
#include "registers/ReceiptVc.h"
#include "registers/RecipeVc.h"
#include "registers/ShipVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppCatVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "registers/UserVc.h"

namespace {

using IsUsed = bool (*)(std::string_view code);

// Never defined, as it is used only inside decltype: it turns a field pointer into the class that
// has the field. &CustVc::PayDeal gives CustVc, so the lists below need not name the register
// again. A column such as &OrderVc::Row::Recipe would give the row type, which is no register.
// Such columns need IsUsedIn or IsUsedInOpen with the register written out.
template <class T, class Field> T RecordWith(Field T::*);
// Walks the register once for each field and stops at the first match. Two fields of one register,
// such as EmplType and EmplType2 of users, mean two walks.
template <auto... Fields> bool IsNamedBy(std::string_view code) {
  return (IsUsedIn<decltype(RecordWith(Fields)), Fields>(code) || ...);
}

// Codes that only approved or closed documents use may be deleted, as these documents have their accounts and prices
// already. Codes of payment and delivery terms may not: they are read again when a document is printed once more.
bool IsOpen(const OrderVc &order) { return order.OpenFlag; }
// Orders take the overload above, since a plain function wins over a template. Records that have
// no OKFlag count as open for as long as they exist.
template <class T> bool IsOpen(const T &document) {
  if constexpr (requires { document.OKFlag; }) return !document.OKFlag;
  return true;
}
// Takes one field, either of the header or of the rows: Names finds out which. The test for open
// documents comes first, so the rows of finished ones are not searched.
template <class T, auto Field> bool IsUsedInOpen(std::string_view code) {
  for (auto &document : Walk<T>())
    if (IsOpen(*document) && Names<Field>(*document, code)) return true;
  return false;
}
template <auto... Fields> bool IsNamedByOpen(std::string_view code) {
  return (IsUsedInOpen<decltype(RecordWith(Fields)), Fields>(code) || ...);
}

// The settings for down payments and interest can name a term too, so they are compared along with
// the records. Documents count here whether they are open or not.
bool AreTermsUsed(std::string_view code) {
  return Settings<DownPaymentBlock>().PayDeal == code || Settings<InterestBlock>().IntPayDeal == code ||
         IsNamedBy<&CustVc::PayDeal, &SupplierVc::PayTerm, &QTVc::PayDeal, &OrderVc::PayDeal, &ContractVc::PayDeal,
                   &POVc::PayTerm, &InvoiceVc::PayDeal, &PurchInvVc::PayTerm>(code);
}

// The field PayMode is not compared itself: PaymentModeOf finds the mode that the payment uses,
// and the code of that mode counts. Payments with an empty PayMode are left out before this.
bool PaysPersons(std::string_view mode) {
  for (auto &payment : Walk<PersPayVc>())
    if (!payment->PayMode.empty() && PaymentModeOf(*payment)->PMCode == mode) return true;
  return false;
}

// Makes the delete rule of one register. The code field and the tests are template arguments, so
// the lambda captures nothing. One test that finds a use is enough to refuse, and the later tests
// are then not run.
template <class T, auto Code, IsUsed... isUsed> RegisterRules StaysWhileUsed() {
  return Rules<T>{.mayDelete = [](const T &record, bool show) {
    // A record without a code can always go. Without this check, the empty code would equal each
    // empty field, and one customer without a category would block the deletion.
    return (record.*Code).empty() || MayDeleteUnless((isUsed(record.*Code) || ...), show);
  }};
}

} // namespace

// The term field of a document can also hold the code of a payment mode. It is read as a mode only
// if no payment term has this code. If an invoice has CASH there and no term CASH exists, the mode
// CASH is in use; once there is such a term, the invoice counts for the term instead.
bool IsPaymentModeUsed(std::string_view code) {
  return IsNamedBy<&ReceiptVc::PayMode, &SuppPayVc::PayMode, &CashInVc::PayMode, &CashOutVc::PayMode>(code) ||
         PaysPersons(code) || (!Exists<PayTermsVc>(code) && AreTermsUsed(code));
}

// The table is static, so the returned span stays valid. IsNamedBy is for uses that always count,
// and the open variants are for documents that matter only until they are finished. A customer
// category in a draft invoice cannot be deleted, but one that only approved invoices have can. To
// protect a code in one more place, add the field to the row of its register.
std::span<const RegisterRules> CodeRules() {
  // clang-format off
  static const RegisterRules rules[] = {
      StaysWhileUsed<PayTermsVc, &PayTermsVc::TermCode, AreTermsUsed>(),
      StaysWhileUsed<DelTermsVc, &DelTermsVc::Code,
          IsNamedBy<&CustVc::DelTerms, &SupplierVc::DelTerms, &QTVc::DelTerms, &OrderVc::DelTerms, &ContractVc::DelTerms,
                    &POVc::DelTerms, &InvoiceVc::DelTerms>>(),
      StaysWhileUsed<DelModeVc, &DelModeVc::Code,
          IsNamedBy<&CustVc::DelMode, &SupplierVc::DelMode, &QTVc::DelMode, &OrderVc::DelMode, &ContractVc::DelMode,
                    &POVc::DelMode, &ShipVc::DelMode, &InvoiceVc::DelMode>>(),
      StaysWhileUsed<SuppCatVc, &SuppCatVc::Code, IsNamedBy<&SupplierVc::SuppCat>>(),
      StaysWhileUsed<CustCatVc, &CustCatVc::Code, IsNamedBy<&CustVc::CustCat>,
          IsNamedByOpen<&QTVc::CustCat, &OrderVc::CustCat, &ContractVc::CustCat, &InvoiceVc::CustCat>>(),
      StaysWhileUsed<PriceListVc, &PriceListVc::Code, IsNamedBy<&CustVc::PriceList, &CustCatVc::PriceList>,
          IsNamedByOpen<&QTVc::PriceList, &OrderVc::PriceList, &ContractVc::PriceList, &InvoiceVc::PriceList>>(),
      StaysWhileUsed<DiscMatrixVc, &DiscMatrixVc::Code, IsNamedBy<&CustVc::DiscCode, &CustCatVc::DiscCode>,
          IsNamedByOpen<&QTVc::DiscCode, &OrderVc::DiscCode, &ContractVc::DiscCode, &InvoiceVc::DiscCode>>(),
      StaysWhileUsed<QtyLevelVc, &QtyLevelVc::Code,
          IsUsedIn<DiscMatrixVc, &DiscMatrixVc::LevelCode, &DiscMatrixVc::Row::LevelCode>>(),
      StaysWhileUsed<PriceFormulaVc, &PriceFormulaVc::Code, IsUsedIn<PriceListVc, &PriceListVc::Row::PriceFormula>>(),
      StaysWhileUsed<PercentRuleVc, &PercentRuleVc::Code, IsNamedBy<&ItemVc::PriceRule>>(),
      StaysWhileUsed<ItemGroupVc, &ItemGroupVc::Code, IsNamedBy<&ItemVc::Group>>(),
      StaysWhileUsed<RecipeVc, &RecipeVc::Code, IsNamedBy<&ItemVc::Recipe>,
          IsUsedInOpen<OrderVc, &OrderVc::Row::Recipe>, IsUsedInOpen<ShipVc, &ShipVc::Row::Recipe>,
          IsUsedInOpen<StockOutVc, &StockOutVc::Row::Recipe>, IsUsedInOpen<InvoiceVc, &InvoiceVc::Row::Recipe>>(),
      StaysWhileUsed<EmplTypeVc, &EmplTypeVc::Code, IsNamedBy<&UserVc::EmplType, &UserVc::EmplType2>>(),
  };
  // clang-format on
  return rules;
}
