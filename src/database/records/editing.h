// What others change in a record while somebody edits it stays.
//
// Whoever stores a record sends all of it, also what he has never looked at. So the lock of a record keeps what its
// editor was given. What he has left as it was becomes what is stored now; what both have changed is the editor's, but
// for what only rules may change (`keep` in rules.h, which comes afterwards).
#pragma once

#include "definitions/descriptions.h"

#include <string>

class GivenRecord {
public:
  GivenRecord(Register number, const void *record);

  void takeOverChanges(const void *stored, void *edited) const;

private:
  Register number_;
  std::string fields_, rows_;
};

// The same for settings, as the bytes of their block. The program counts in some of them while they are edited.
class GivenSettings {
public:
  GivenSettings(BlockNumber number, std::string_view stored);

  std::string withChanges(std::string_view stored, std::string_view edited) const;

private:
  BlockNumber number_;
  std::string given_;
};
