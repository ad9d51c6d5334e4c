// Numbers in main keys: records that are numbered by themselves, and the number of a document that its check may put back.
#pragma once

#include "definitions/descriptions.h"

// Gives a new record its number where the register's main key counts by itself and the record has none yet. False:
// there is none left.
bool AssignSerialNumber(Register number, void *record);

// The number in the main key, null when the key does not end with one.
std::int32_t *SerialNumberIn(Register number, void *record);

// A refused record gives back the number that it was given meanwhile. `store` answers as a store does.
template <class Store> int GivingBackNumber(Register number, void *record, Store store) {
  std::int32_t *serial = SerialNumberIn(number, record);
  const std::int32_t before = serial ? *serial : 0;
  const int answer = store();
  if (answer != 0 && serial) *serial = before;
  return answer;
}
