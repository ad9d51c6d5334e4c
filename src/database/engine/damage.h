// What is left of a company whose file is damaged.
#pragma once

#include "database/engine/engine.h"

#include <vector>

// Two more answers of D4OpenDatabase. The file may only be read; not even its headers are there.
constexpr int IsReadOnly = 4, IsCut = 5;

// True from the moment on when something could not be read, or the file was opened with the mark of damage. What is found in
// it may be only a part.
bool D4FoundDamage();

// While it lives nobody is asked what to do about damage: what is left is being saved.
class SavingWhatIsLeft {
public:
  SavingWhatIsLeft();
  ~SavingWhatIsLeft();
  SavingWhatIsLeft(const SavingWhatIsLeft &) = delete;

private:
  const bool before_;
};

struct RegisterOrBlock {
  bool isBlock = false;
  std::int16_t number = 0; // 0: a register, but the keys do not tell any more which one
};
struct CutVersion {
  RegisterOrBlock of;
  Recid id; // of a record
};
// What is in use and has lost its end by a repair of links: it reads as empty.
std::vector<CutVersion> D4CutShort();

struct Recovered {
  // Of each record and block in use that cannot be read as it was. Some come in an older version.
  std::vector<RegisterOrBlock> lost;
  // Where the file does not tell any more which records had been deleted, these come too, and only what is missing is lost.
  bool knowsDeleted = true;
};
// Hands out the newest version of every record and block that can still be read. `place` tells where a register or block
// comes among the others, and a negative number for one that nobody wants; records come in the order of their main key.
// `progress` gets how far it is and answers false to stop.
Recovered D4RecoverNewest(const std::function<int(BlockNumber number, bool isBlock)> &place,
                          const std::function<void(const StoredVersion &)> &found,
                          const std::function<bool(std::int64_t done, std::int64_t all)> &progress);
