// What windows have done with a record by its kind (CreateFrom in windows/needs.h): a document is made from another one,
// such as a delivery from an order, or something is worked out in the record that is being edited, such as a payment that
// is spread over invoices.
//
//   std::span<const RecordWork> SalesWorks() {
//     static const RecordWork works[] = {
//         {CreateFrom::deliveryFromOrder, FillShipmentFromOrder, &ShipVc::OrderNr},
//         {CreateFrom::receiptSplit, SpreadPayments},
//     };
//     return works;
//   }
#pragma once

#include "database/engine/engine.h" // LargestRowData
#include "database/records/rules.h"
#include "windows/needs.h"

#include <functional>

class RecordWork {
public:
  // `makes` names a register of which it stores a record beside this one.
  template <class T>
  RecordWork(CreateFrom::Kind kind, void (*work)(T &record), Register makes = T::number)
      : kind(kind), number(T::number), makes(makes), run([work](void *record) {
          work(*static_cast<T *>(record));
          return NoRecord;
        }) {}

  // `fill` gets a new document, and answers false when the source has nothing for it. The document is numbered and stored
  // without its check: the user looks it over next. `link` is the field in which a request names the source by its id.
  template <class T, class Source>
  RecordWork(CreateFrom::Kind kind, bool (*fill)(T &document, const Source &source), std::int32_t T::*link = &T::SerNr)
      : kind(kind), number(T::number), makes(T::number), link(OffsetOf(link)), run([fill, link](void *record) {
          T &document = *static_cast<T *>(record);
          Record<Source> source;
          const bool filled =
              begin(T::number, record, Source::number, document.*link, source.buffer()) && fill(document, *source);
          return filled ? store(T::number, record) : NoRecord;
        }) {}

  CreateFrom::Kind kind;
  Register number, makes;
  int link = -1;
  std::function<Recid(void *record)> run;

private:
  static bool begin(Register number, void *document, Register from, Recid id, void *source);
  static Recid store(Register number, void *document);
};

void AddWorks(std::span<const RecordWork> works);
bool HasRecordWork(CreateFrom::Kind kind);

// All kinds come down to this, which runs where the database is open. The record is the one to work on, or one that has the id of its
// source in its link and becomes the new document. The answer is the id of that; NoRecord when none was stored.
Recid CreateFromRecord(CreateFrom::Kind kind, Register number, void *record);

// A document takes what it has room for; the next one takes the rest.
template <class T> bool HasRoomForRow(const T &document) {
  return RowsOf(document).size_bytes() + sizeof(typename T::Row) <= LargestRowData;
}
