// Checks a company that was restored from a damaged database. The export writes the documents that it can still read,
// and figures such as the stock of each item and the balance of each account. The import computes these figures again
// from the documents. If a figure differs, documents may be missing, and the import reports it.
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
  static bool has(Register number); // whether the import checks figures of this register
  void add(Register number, const void *record);
  // Leaves out all figures of a register, because some of its records are lost.
  void leaveOut(Register number) { leftOut_.insert(number); }
  // `knowsDeleted`: the damaged database still tells which records users had deleted. If it does not, the file may
  // contain such records. `lost` is the number of lost records.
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
