// Report 67: the VAT codes whose accounts are not in the chart of accounts.
#include "texts/VATCodeCheck.h"
#include "blocks/AccConvBlock.h"
#include "blocks/VATCodesBlock.h"
#include "definitions/language.h"
#include "output/report.h"
#include "registers/AccountVc.h"
#include "reports/ledger/door.h"

void VATCodeCheck(const RcVc &) {
  using namespace texts::VATCodeCheck;
  Report report(Title);
  report.whenEmpty(AllComplete);
  report.rule(); // without a rule, the following lines would count as column headings
  const auto check = [&](const Str<2> &code, const Str<10> &account) {
    if (!account.empty() && Exists<AccountVc>(account)) return;
    report.keepTogether(4);
    report.line().at(0, GetLangText(VATCode).str() + ": " + code.str());
    report.line().label(0, CheckThisAccount);
    report.line().at(0, GetLangText(account.empty() ? NoAccountGiven : UnknownAccount).str() + ": " + account.str());
    report.rule();
  };
  for (const auto &code : SettingsRows<AccConvBlock>())
    for (const auto *account : {&code.SalesAcc0, &code.SalesAcc1, &code.SalesAcc2}) check(code.Code, *account);
  // Empty accounts are no mistake here: a VAT code for 0% needs none.
  for (const auto &code : SettingsRows<VATCodesBlock>())
    for (const auto *account : {&code.OutputVATAcc, &code.InputVATAcc, &code.ExtraAcc})
      if (!account->empty()) check(code.VATCode, *account);
}
