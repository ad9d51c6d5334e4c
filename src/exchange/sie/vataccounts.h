// Checks the VAT accounts that an import adds to the company. If the company's VAT report does not count such an
// account, its amounts are missing in the tax to pay.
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
