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
  // Records and settings whose newest copy cannot be read in full. For some of them, an older copy is recovered.
  std::vector<RegisterOrBlock> lost;
  // False: the file no longer shows which records were deleted. So the deleted ones are recovered as well. An old copy
  // of a record may also be taken for the newest one.
  bool knowsDeleted = true;
};
// Calls `found` with the newest readable copy of each record and of the settings, sorted by main key.
//   place     the order of registers and settings: the lowest number comes first; a negative one leaves them out
//   progress  returns false to stop the work
Recovered D4RecoverNewest(const std::function<int(BlockNumber number, bool isBlock)> &place,
                          const std::function<void(const StoredVersion &)> &found,
                          const std::function<bool(std::int64_t done, std::int64_t all)> &progress);
