// KeyWalk reads the records of a register one after the other, in the order of a key. Business rules use it through
// Walk(...) of typed.h.
#include "database/records/records.h"
#include "database/records/route.h"

#include <cstring>

bool KeyWalk::first(void *record, int fields, Recid &id) {
  if (fields == 0) return read(1, record, id);
  Found found;
  if (!FindRecordByKey(number_, key_, record, fields, false, &found)) return false;
  position_ = found.position;
  id = found.id;
  remember(record);
  return true;
}

bool KeyWalk::next(void *record, Recid &id) {
  if (stores_ == storeCount) return read(position_ + 1, record, id);
  // Positions in the index may have changed. So this looks up the record that was returned last, and reads the one
  // behind it.
  std::vector<std::byte> last = last_;
  Found found;
  if (FindRecordByKey(number_, key_, last.data(), 0, true, &found)) return read(found.position + 1, record, id);
  // The record that was returned last was deleted, or has another key now. This reads the one that came after it.
  last = last_;
  return FindRecordByKey(number_, key_, last.data(), 0, false, &found) && read(found.position, record, id);
}

bool KeyWalk::read(std::int32_t position, void *record, Recid &id) {
  if (!ReadNthRecordByKey(number_, key_, position, record, &id)) return false;
  position_ = position;
  remember(record);
  return true;
}

void KeyWalk::remember(const void *record) {
  stores_ = storeCount;
  last_.resize(RecordTypeSize(number_));
  std::memcpy(last_.data(), record, last_.size());
  // This copy is only used to search. It must not refer to the rows, which belong to the record.
  if (const int rows = DescribeRecord(number_).handleOffset; rows >= 0)
    std::memcpy(last_.data() + rows, &DetachedRows, sizeof DetachedRows);
}
