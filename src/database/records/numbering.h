// Numbers new records automatically, if the main key of their register ends with a number. If a record is refused, the
// next one can get its number.
#pragma once

#include "definitions/descriptions.h"

// Gives a new record its number if its register numbers records automatically and the record has no number yet. Returns
// false if no number is left.
bool AssignSerialNumber(Register number, void *record);

// The number at the end of the main key; null if the main key does not end with a number.
std::int32_t *SerialNumberIn(Register number, void *record);

// Runs `store`, which returns 0 when the record was stored. Otherwise the record gets back the number that it had
// before, as `store` may have given it a new one.
template <class Store> int GivingBackNumber(Register number, void *record, Store store) {
  std::int32_t *serial = SerialNumberIn(number, record);
  const std::int32_t before = serial ? *serial : 0;
  const int answer = store();
  if (answer != 0 && serial) *serial = before;
  return answer;
}
