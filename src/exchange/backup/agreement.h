// Figures that the rules had computed in a company whose database is damaged now: stock, open invoices, balances. When
// a new company is made from what is left, the import computes them again. As some documents may be missing, it reports
// the figures that differ.
//
// The section `agreement` has a line for each figure: its register, its name, its amount. The line `lost` tells how
// many records could not be saved as they were.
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
  // `knowsDeleted` is false if nobody can tell which records had been deleted. `lost` is the number of lost records.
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

// Reads the section whose name has just been read. At the end of the import, all figures are compared.
void ReadAgreement();
