// The VAT accounts that a file brings into the company. Each program splits them in its own way, and what the VAT report does
// not count drops out of the tax that is to be paid.
#pragma once

#include <set>
#include <string>

class VatAccounts {
public:
  VatAccounts();              // those that the company has before the import
  void tellUncounted() const; // of the new ones

private:
  std::set<std::string> before_;
};
