// Records that will be looked up soon.
//
// To a client each look-up is a request, and takes the way to its server and back: a document that names ten items would
// wait ten times. Records that are named here go along with the next request, and are there when they are looked up by
// their main key. They stay as they came for as long as a ReadAhead lives; without one, and in programs that have their
// database open, nothing happens.
//
//   const ReadAhead ahead;
//   for (const auto &row : invoice.rows()) Expect<ItemVc>(row.ArtCode);
#pragma once

#include "database/records/records.h"
#include "database/records/session.h"

class ReadAhead {
public:
  ReadAhead();
  ~ReadAhead();
  ReadAhead(const ReadAhead &) = delete;
};

void ExpectByMainKey(Register number, const void *record); // that has the fields of the key

template <class T, class... Values> void Expect(const Values &...values) {
  if (!IsClient()) return;
  T wanted{};
  SetKeyFields(wanted, T::By::main, values...);
  ExpectByMainKey(T::number, &wanted);
}
