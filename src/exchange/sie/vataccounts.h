// Checks the VAT accounts that a file brings into the company. Programs use different accounts for VAT. If the VAT
// report does not count an account, its amounts are missing in the tax to pay.
#pragma once

#include <set>
#include <string>

class VatAccounts {
public:
  VatAccounts();              // remembers the company's VAT accounts before the import
  void tellUncounted() const; // reports the new VAT accounts that the VAT report does not count

private:
  std::set<std::string> before_;
};
