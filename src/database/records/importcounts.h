// What has become of the records of the file that is being imported.
#pragma once

struct ImportCounts {
  int added = 0, replaced = 0;
  int existing = 0;   // left alone, since the company has them
  int refused = 0;    // whoever refuses one tells why
  int differing = 0;  // figures that were others in the company that the file comes from
  int unbalanced = 0; // ledger transactions with a difference on account 9999
  int notRead = 0;    // lines that belong to nothing, of unknown sections, or damaged; the missing end of a file is one
  int all() const { return added + replaced + existing + refused; }
  bool isWhole() const { return refused + notRead + differing == 0; }
};
inline ImportCounts importCounts;
