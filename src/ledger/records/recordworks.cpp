/*
 * Keeps a table of works by kind and runs them on a record through WorkRequest. CreateRecordFrom
 * and WorkOutRecord look up the work and check the user's rights before they call
 * CreateFromRecord, and serve checks again before it runs the function. AddWorks must have filled
 * the table by then, since an unknown kind does nothing.
 */
#include "ledger/records/recordworks.h"

#include "database/network/needs.h"
#include "database/records/route.h"
#include "ledger/door.h"
#include "ledger/records/jobs.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {

std::map<CreateFrom::Kind, RecordWork> table;

const RecordWork *FindWork(CreateFrom::Kind kind) {
  const auto found = table.find(kind);
  return found == table.end() ? nullptr : &found->second;
}

bool HasRightTo(const RecordWork &work) { return HasRightToRegister(work.number) && HasRightToRegister(work.makes); }

struct WorkRequest {
  static constexpr auto code = RequestCode::createFrom;
  Register number = 0;
  std::int16_t kind = 0;
  AnyRecord record;
  Recid id = NoRecord;

  void body(auto &wire) {
    wire.registerNumber(number);
    wire(kind, RecordIn{number, record});
  }
  // The record goes back along with the id, because some works only fill in its values.
  void reply(auto &wire) { wire(RecordIn{number, record}, id); }
  bool allowed() { return MayChangeRegister(number); }
  void serve() {
    // Searches the table for the kind, since a client may send a kind that does not exist.
    const auto work = std::ranges::find(table, kind, &decltype(table)::value_type::first);
    // The register must match, because run casts the record to the type of its work without a
    // check.
    if (work == table.end() || work->second.number != number || !HasRightTo(work->second)) return;
    id = work->second.run(record.as(number));
  }
};

} // namespace

bool RecordWork::begin(Register number, void *document, Register from, Recid id, void *source) {
  // The source is read before NewRecord, so a locked or unreadable source leaves the document as
  // it was.
  if (IsRecordLocked(from, id) || !ReadRecordById(from, id, source)) return false;
  NewRecord(number, document);
  return true;
}

Recid RecordWork::store(Register number, void *document) {
  Recid id = NoRecord;
  StoreJobDocument(number, document, id, {}, 0);
  return id;
}

void AddWorks(std::span<const RecordWork> works) {
  // A later work of the same kind replaces the earlier one.
  for (const RecordWork &work : works) table.insert_or_assign(work.kind, work);
}

Recid CreateFromRecord(CreateFrom::Kind kind, Register number, void *record) {
  ++storeCount;
  return Performed(WorkRequest{number, static_cast<std::int16_t>(kind), record}).id;
}

bool HasRecordWork(CreateFrom::Kind kind) { return FindWork(kind) != nullptr; }

Recid CreateRecordFrom(CreateFrom::Kind kind, Recid source) {
  const RecordWork *work = FindWork(kind);
  // Works that only fill in values keep link at -1, so they cannot start from a source id.
  if (!work || work->link < 0 || !HasRightTo(*work)) return NoRecord;
  const RecordBuffer document(work->number);
  // begin later reads the source by the id in this field.
  std::memcpy(static_cast<std::byte *>(document.get()) + work->link, &source, sizeof source);
  return CreateFromRecord(kind, work->number, document.get());
}

void WorkOutRecord(CreateFrom::Kind kind, void *record) {
  const RecordWork *work = FindWork(kind);
  if (work && HasRightTo(*work)) CreateFromRecord(kind, work->number, record);
}

std::span<const Request> WorkRequests() {
  static constexpr Request requests[] = {RequestOf<WorkRequest>};
  return requests;
}
