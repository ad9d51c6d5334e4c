// What can still be saved of a company whose file is damaged.
#pragma once

#include "database/engine/engine.h"

#include <vector>

// Two more results of D4OpenDatabase: the file cannot be written, or it is too short to have its headers.
constexpr int IsReadOnly = 4, IsCut = 5;

// True once something could not be read, or if the file was already marked as damaged when it was opened. What is read
// from the file then may be incomplete.
bool D4FoundDamage();

// While an object of this class exists, damage is only logged. The user is not asked about it, as the program is
// already saving what can be read.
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
  std::int16_t number = 0; // 0: not known any more
};
struct CutVersion {
  RegisterOrBlock of;
  Recid id; // if it is a record
};
// Returns the records and settings blocks in use whose end was cut off by a repair of links (D4CutLostLinks). That part
// reads as empty.
std::vector<CutVersion> D4CutShort();

struct Recovered {
  // One entry for each record and block in use that cannot be read as it was. For some of them an older
  // version is recovered.
  std::vector<RegisterOrBlock> lost;
  // False: the file does not show any more which records were deleted. Then deleted records are recovered, too, and
  // `lost` only lists records of which no version was found.
  bool knowsDeleted = true;
};
// Calls `found` with the newest version of every record and block that can still be read. The registers and blocks come
// in the order of the numbers that `place` returns; a negative number leaves a register or block out. The records of a
// register come in the order of their main key. `progress` gets how far the work is, and returns false to stop it.
Recovered D4RecoverNewest(const std::function<int(BlockNumber number, bool isBlock)> &place,
                          const std::function<void(const StoredVersion &)> &found,
                          const std::function<bool(std::int64_t done, std::int64_t all)> &progress);
