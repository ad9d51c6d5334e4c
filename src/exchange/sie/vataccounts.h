// Checks the VAT accounts that a file brings into the company. Each program splits VAT into other accounts, and amounts
// on accounts that the VAT report does not count are missing in the tax to pay.
#pragma once

#include <set>
#include <string>

class VatAccounts {
public:
  VatAccounts();              // remembers the company's VAT accounts before the import
  void tellUncounted() const; // names the new ones that the VAT report does not count

private:
  std::set<std::string> before_;
};
