// Merges the changes of two users in the same record: what the first one has stored while the second one was editing.
//
// A window stores all fields of a record, also those that its user has not changed. So the lock of the record keeps a
// copy of the record as it was when the user opened it. A field that he has not changed gets the value that is stored
// by now. If both users have changed a field, the value of the one who stores last is kept. Afterwards the rule `keep`
// (rules.h) restores the fields that users cannot change.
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

// Merges the changes of a user into a settings block. An example: he changes an address in a window, while the program
// updates the last number used in the same settings.
class GivenSettings {
public:
  GivenSettings(BlockNumber number, std::string_view stored);

  std::string withChanges(std::string_view stored, std::string_view edited) const;

private:
  BlockNumber number_;
  std::string given_;
};
