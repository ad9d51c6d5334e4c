// Record works: work that a window starts by a number of CreateFrom (windows/needs.h). A work makes a document from
// another one, such as a delivery from an order. Or it calculates something in the record that is being edited, such as
// how a payment is spread over invoices.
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
  // `makes` is needed if the work also stores a record of another register: the user needs the right to that, too.
  template <class T>
  RecordWork(CreateFrom::Kind kind, void (*work)(T &record), Register makes = T::number)
      : kind(kind), number(T::number), makes(makes), run([work](void *record) {
          work(*static_cast<T *>(record));
          return NoRecord;
        }) {}

  // `fill` fills in the new document from its source, and returns false if the source has nothing for it. The document
  // then gets its number and is stored, without the `validate` rule: the user checks it next. `link` is the field of
  // the document in which the caller passes the id of the source.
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

// Runs a work where the database is open: for a client, on its server. `record` is the record to work on. If the work
// makes a document, `record` has the id of the source in its link field, and becomes the new document. Returns the id
// of the new document, or NoRecord when none was stored.
Recid CreateFromRecord(CreateFrom::Kind kind, Register number, void *record);

// The size of a document's rows is limited. Rows that do not fit go into the next document.
template <class T> bool HasRoomForRow(const T &document) {
  return RowsOf(document).size_bytes() + sizeof(typename T::Row) <= LargestRowData;
}
