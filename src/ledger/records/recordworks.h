// Record works: functions that a window starts for its record. Some make a new document from it, such as a delivery
// from an order. Others fill in values while the record is being edited, such as how a payment is spread over invoices.
// CreateFrom (windows/needs.h) has a number for each.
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
  // If the function also stores records of another register, pass that register as `makes`: the user needs the right to
  // it.
  template <class T>
  RecordWork(CreateFrom::Kind kind, void (*work)(T &record), Register makes = T::number)
      : kind(kind), number(T::number), makes(makes), run([work](void *record) {
          work(*static_cast<T *>(record));
          return NoRecord;
        }) {}

  // For functions that make a new document from a source, such as a delivery from an order. `fill` returns false if
  // there is nothing to make.
  template <class T, class Source>
  RecordWork(CreateFrom::Kind kind, bool (*fill)(T &document, const Source &source), std::int32_t T::*link = &T::SerNr)
      : kind(kind), number(T::number), makes(T::number), link(OffsetOf(link)), run([fill, link](void *record) {
          T &document = *static_cast<T *>(record);
          Record<Source> source;
          // Reads the source (such as an order) and fills in the new document (such as a delivery) from it. The record
          // id of the source is in the document's field `link`.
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

// Runs the function for this `kind` on `record`, at the server if this program is a client. Returns the id of the new
// document, or NoRecord if none was stored.
Recid CreateFromRecord(CreateFrom::Kind kind, Register number, void *record);

// The size of a document's rows is limited. Rows that do not fit go into the next document.
template <class T> bool HasRoomForRow(const T &document) {
  return RowsOf(document).size_bytes() + sizeof(typename T::Row) <= LargestRowData;
}
