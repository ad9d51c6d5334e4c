// Counts what has happened to the records of the file that is being imported.
#pragma once

struct ImportCounts {
  int added = 0, replaced = 0;
  int existing = 0; // left out, as the company already has them
  int refused = 0;  // refused by a business rule, which reports the reason
  // How many balances, debts and stock figures are not what they were in the company whose backup was imported.
  int differing = 0;
  int unbalanced = 0; // ledger transactions that did not balance; the difference was posted to account 9999
  int notRead = 0;    // damaged lines, lines of unknown records, and 1 if the end of the file is missing
  int all() const { return added + replaced + existing + refused; }
  bool isWhole() const { return refused + notRead + differing == 0; }
};
inline ImportCounts importCounts;
