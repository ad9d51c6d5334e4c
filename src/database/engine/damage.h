// Saves what can still be read of a company whose file is damaged.
#pragma once

#include "database/engine/engine.h"

#include <vector>

// Two more results of D4OpenDatabase: the file cannot be written to, or it is too short to contain its headers.
constexpr int IsReadOnly = 4, IsCut = 5;

// True if the file was already marked as damaged when it was opened, or if something could not be read since. Then data
// that is read from it may be incomplete.
bool D4FoundDamage();

// While an object of this class exists, damage is only logged, without a message to the user: the program is already
// saving what can be read.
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
  std::int16_t number = 0; // number of the register or of the settings; 0: unknown
};
struct CutVersion {
  RegisterOrBlock of;
  Recid id; // settings have no id
};
// Returns the records and settings whose end was cut off by the repair D4CutLostLinks. The missing part reads as zeros.
std::vector<CutVersion> D4CutShort();

struct Recovered {
  // The records and settings whose newest copy cannot be read. For some of them, an older copy is recovered.
  std::vector<RegisterOrBlock> lost;
  // False if the file does not show any more which records were deleted. Then deleted records are recovered, too. The
  // list `lost` (above) then has only records of which no copy can be read, and not those with an older copy.
  bool knowsDeleted = true;
};
// Calls `found` with the newest readable copy of every record and of all settings. `place` returns the position of a
// register, or of settings, in the order of these calls; a negative number leaves it out. The records of a register
// come in the order of their main key. `progress` gets how much is done, and returns false to stop the work.
Recovered D4RecoverNewest(const std::function<int(BlockNumber number, bool isBlock)> &place,
                          const std::function<void(const StoredVersion &)> &found,
                          const std::function<bool(std::int64_t done, std::int64_t all)> &progress);
