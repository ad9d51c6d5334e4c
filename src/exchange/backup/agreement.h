// What the rules had worked out in a company that is damaged now: stock, open invoices, balances. Whoever makes a new company
// of what is left works it out again, from documents of which some may be missing, and is told what does not agree.
//
// The section `agreement` has a line for each figure: its register, its name, its amount. The line `lost` tells how many
// records could not be saved as they were.
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"

#include <set>
#include <string>
#include <vector>

constexpr std::string_view agreementSection = "agreement";

class Agreement {
public:
  static bool has(Register number); // it keeps such figures
  void add(Register number, const void *record);
  void leaveOut(Register number) { leftOut_.insert(number); } // some of its figures are lost, which is no loss
  // Deleted records may be among the others when the file does not tell them any more.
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

void ReadAgreement(); // the section whose name has just been read; at the end of the import everything is compared
