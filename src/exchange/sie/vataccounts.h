// Finds VAT accounts that an import has added, and that the formulas of the company's VAT report do not contain. Their
// amounts would be missing in the tax to pay.
#pragma once

#include <set>
#include <string>

class VatAccounts {
public:
  VatAccounts();              // remembers the company's VAT accounts before the import
  void tellUncounted() const; // reports the new VAT accounts that are missing in the VAT report

private:
  std::set<std::string> before_;
};
