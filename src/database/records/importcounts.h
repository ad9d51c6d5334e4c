// Counts what has become of the records in the file that is being imported.
#pragma once

struct ImportCounts {
  int added = 0, replaced = 0;
  int existing = 0;   // left out, as the company already has them
  int refused = 0;    // refused by a rule, which reports the reason
  int differing = 0;  // figures that differ from those of the company that the file comes from
  int unbalanced = 0; // ledger transactions with a difference on account 9999
  int notRead = 0;    // damaged lines, lines of unknown records, and 1 if the end of the file is missing
  int all() const { return added + replaced + existing + refused; }
  bool isWhole() const { return refused + notRead + differing == 0; }
};
inline ImportCounts importCounts;
