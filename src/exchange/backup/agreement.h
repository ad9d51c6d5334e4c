// Stock, open invoices and balances of a company whose database is damaged. They are saved together with the documents
// that can still be read. When these are imported into a new company, the import computes the same figures again. It
// reports those that differ, because documents may be missing.
//
// The section `agreement` of the file has a line for each figure: register, name (such as the item code), amount. Its
// line `lost` has the number of records that could not be saved.
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"

#include <set>
#include <string>
#include <vector>

constexpr std::string_view agreementSection = "agreement";

class Agreement {
public:
  static bool has(Register number); // whether the register has figures that are compared
  void add(Register number, const void *record);
  void leaveOut(Register number) { leftOut_.insert(number); } // some of its figures are lost, so it cannot be compared
  // `knowsDeleted` is false if the file may also contain records that users had deleted. `lost` is the number of lost
  // records.
  void write(bool knowsDeleted, int lost) const;

private:
  struct Figure {
    Register number;
    std::string name;
    m4val amount;
  };
  std::vector<Figure> figures_;
  std::set<Register> leftOut_;
};

// Reads the section `agreement`. At the end of the import, its figures are compared with those of the new company.
void ReadAgreement();
