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
  // Whether figures of this register, such as the balances of accounts, are checked after the restore.
  static bool has(Register number);
  void add(Register number, const void *record);
  // Call this for a register that has lost records: its figures are then not written into the file, and not checked.
  void leaveOut(Register number) { leftOut_.insert(number); }
  // An example: the damaged company had 500 in its bank account. This writes the 500 into the export. If the restored
  // company has another balance, the import reports it.
  //   knowsDeleted  false if deleted records were exported, too, as the database no longer marks them
  //   lost          how many records are missing in the export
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

// Reads control totals from the import file, such as account balances. At the end of the import, checks that the
// restored company has the same ones.
void ReadAgreement();
