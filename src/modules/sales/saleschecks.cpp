#include "modules/sales/saleschecks.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/money/lookups.h"
#include "ledger/money/terms.h"
#include "values/PaymentTermsKind.h"

bool AreCreditTerms(std::string_view code) {
  const auto terms = code.empty() ? ReadPaymentTerm(code) : Find<PayTermsVc>(code);
  return terms->TermKind == PaymentTermsKind::credit;
}

Str<10> AccountOfSale(std::string_view account, int salesKind) {
  return ConvertSalesAccount(account.empty() ? DefaultSalesAccount(salesKind).view() : account, salesKind);
}

bool VatCodeSuitsAccount(std::string_view vatCode, std::string_view salesAccount, int salesKind) {
  if (!Settings<SalesAccBlock>().CheckRowAccountVat) return true;
  auto account = Find<AccountVc>(salesAccount);
  if (!account) account = Find<AccountVc>(ConvertSalesAccount(salesAccount, salesKind));
  return account->VATCode.empty() || account->VATCode == vatCode;
}
