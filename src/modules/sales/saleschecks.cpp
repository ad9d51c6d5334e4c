#include "modules/sales/saleschecks.h"

#include "blocks/ObjTypeCheckBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/money/lookups.h"
#include "ledger/money/terms.h"
#include "registers/UserVc.h"
#include "values/PaymentTermsKind.h"

bool AreCreditTerms(std::string_view code) {
  const auto terms = code.empty() ? ReadPaymentTerm(code) : Find<PayTermsVc>(code);
  return terms->TermKind == PaymentTermsKind::credit;
}

bool HasObjectsForAccount(std::string_view account, int salesKind, std::string_view ofDocument,
                          std::string_view salesman, std::string_view item, std::string_view ofRow) {
  if (SettingsRows<ObjTypeCheckBlock>().empty()) return true; // no account demands any
  const Str<10> posted =
      ConvertSalesAccount(account.empty() ? DefaultSalesAccount(salesKind).view() : account, salesKind);
  const auto user = Find<UserVc>(salesman);
  const auto sold = Find<ItemVc>(item);
  return HasRequiredObjects(posted, {ofDocument, user->Objects, sold->Objects, ofRow});
}

bool VatCodeSuitsAccount(std::string_view vatCode, std::string_view salesAccount, int salesKind) {
  if (!Settings<SalesAccBlock>().CheckRowAccountVat) return true;
  auto account = Find<AccountVc>(salesAccount);
  if (!account) account = Find<AccountVc>(ConvertSalesAccount(salesAccount, salesKind));
  return account->VATCode.empty() || account->VATCode == vatCode;
}
