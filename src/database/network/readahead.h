// Fetches records that will be looked up soon.
//
// In a client each look-up is a request to the server and back: a document that names ten items would wait ten times.
// Records that are announced by Expect come with the next request. When they are then looked up by their main key, no
// request is needed. They are kept as they came for as long as a ReadAhead object exists. Without one, and in programs
// that have the database open themselves, Expect does nothing.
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

void ExpectByMainKey(Register number, const void *record); // `record` has the values of its main key

template <class T, class... Values> void Expect(const Values &...values) {
  if (!IsClient()) return;
  T wanted{};
  SetKeyFields(wanted, T::By::main, values...);
  ExpectByMainKey(T::number, &wanted);
}
