#include "exchange/sie/vataccounts.h"

#include "blocks/FormulaListBlock.h"
#include "blocks/VATCodesBlock.h"
#include "database/records/records.h"
#include "exchange/import/mentions.h"
#include "ledger/books/balances.h"
#include "messages/Moving.h"
#include "reports/statements/accountlists.h"
#include "reports/statements/formulas.h"

namespace {

// Calls `take` for each VAT account. If a VAT code uses the account 2611, all accounts that begin with 26 are VAT
// accounts.
void ForVatAccounts(const std::function<void(const AccountVc &)> &take) {
  std::set<std::string> beginnings;
  for (const VATCodesBlock &code : SettingsRows<VATCodesBlock>())
    for (const auto &account : {code.OutputVATAcc, code.InputVATAcc})
      if (account.size() > 2) beginnings.emplace(account.view().substr(0, 2));
  for (auto &account : Walk<AccountVc>())
    if (beginnings.contains(std::string(account->AccNumber.view().substr(0, 2)))) take(*account);
}

// Returns the accounts in the formulas of the VAT report. They stand in quotation marks there: -Change("2611:2613").
std::set<std::string> AccountsInReport() {
  std::set<std::string> accounts;
  for (const Formula &formula : FormulasOf(FormulaListBlock::number)) {
    std::string_view text = formula.Formula;
    for (std::size_t begin; (begin = text.find('"')) != text.npos;) {
      text.remove_prefix(begin + 1);
      const std::size_t end = std::min(text.find('"'), text.size());
      ForAccountsIn(text.substr(0, end),
                    [&](const AccountVc &account, bool) { accounts.insert(account.AccNumber.str()); });
      text.remove_prefix(std::min(end + 1, text.size()));
    }
  }
  return accounts;
}

} // namespace

// Remembers the VAT accounts that the company has before the import. Only the new ones are checked: if an older one is
// missing in the VAT report, the company has left it out on purpose.
VatAccounts::VatAccounts() {
  ForVatAccounts([&](const AccountVc &account) { before_.insert(account.AccNumber.str()); });
}

void VatAccounts::tellUncounted() const {
  const std::set<std::string> counted = AccountsInReport();
  Mentions uncounted;
  ForVatAccounts([&](const AccountVc &account) {
    const std::string number = account.AccNumber.str();
    if (before_.contains(number) || counted.contains(number)) return;
    const AccountSums sums({.account = account.AccNumber});
    if (!sums.upTo({31, 12, 2999}).net().isZero()) uncounted.add(number);
  });
  uncounted.tell(msg::VATAccountsNotCounted);
}
