// Reads several records from the server at once, before they are needed.
//
// In a client, each search for a record is a request to the server. For a document with ten items, the user would wait
// ten times. Records that are announced with Expect come together with the next request. Searching for them by their
// main key then needs no request. They are kept until the ReadAhead object is destroyed. Without such an object, and in
// programs that are not clients, Expect does nothing.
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

void ExpectByMainKey(Register number, const void *record); // only the fields of the main key have to be filled in

template <class T, class... Values> void Expect(const Values &...values) {
  if (!IsClient()) return;
  T wanted{};
  SetKeyFields(wanted, T::By::main, values...);
  ExpectByMainKey(T::number, &wanted);
}
