// Stores, reads and deletes records, and keeps their keys up to date. A record has an entry in every key of its
// register, except in keys that leave it out (IsKeyMaintained).
#include "core/services.h"
#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/entries.h"
#include "database/engine/gaps.h"
#include "database/engine/holds.h"
#include "database/engine/indexes.h"
#include "database/engine/needs.h"
#include "database/engine/sectors.h"
#include "database/engine/segments.h"
#include "definitions/buffers.h"
#include "definitions/convert.h"

#include <algorithm>
#include <cstring>

namespace {

// The bytes that are stored in the file for a record:
//   its fields
//   the length of its rows in bytes, or -1 if it has no rows
//   its rows
using Image = std::vector<std::uint8_t>;

constexpr std::int32_t LengthSize = 4;

Handle HandleIn(const RecordDesc &description, const void *record) {
  Handle handle;
  if (description.handleOffset >= 0)
    std::memcpy(&handle, static_cast<const char *>(record) + description.handleOffset, sizeof handle);
  return handle;
}
void SetHandleIn(const RecordDesc &description, void *record, Handle handle) {
  if (description.handleOffset >= 0)
    std::memcpy(static_cast<char *>(record) + description.handleOffset, &handle, sizeof handle);
}

void Pack(const RecordDesc &description, const void *record, Image &image) {
  const Handle rows = HandleIn(description, record);
  const void *data = M4HandleData(rows);
  const std::int32_t length = data ? M4GetHandleSize(rows) : -1;
  image.resize(description.size + LengthSize + std::max(length, 0));
  std::memcpy(image.data(), record, description.size);
  SetHandleIn(description, image.data(), {});
  ClearGaps(description.gaps, image.data());
  Put32(&image[description.size], length);
  if (length <= 0) return;
  std::memcpy(&image[description.size + LengthSize], data, length);
  if (description.rows && description.handleOffset == description.rowsOffset)
    ClearGapsOfRows(*description.rows, &image[description.size + LengthSize], length);
}

void Unpack(const RecordDesc &description, void *record, const std::uint8_t *image, std::int32_t length) {
  const bool withRows = HandleIn(description, record) != DetachedRows;
  if (withRows) FreeRecordRows(description.number, record);
  std::memcpy(record, image, std::min(description.size, length));
  Handle rows;
  if (withRows && description.handleOffset >= 0 && length >= description.size + LengthSize &&
      Get32(image + description.size) >= 0) {
    const std::int32_t size = length - description.size - LengthSize;
    rows = M4HandleFrom(image + description.size + LengthSize, size > MostWidenedRows ? 0 : size);
  }
  SetHandleIn(description, record, rows);
}

// Whether the record has an entry in the key: closed records are left out of some keys. IsKeyMaintained expects the
// byte order of this machine, so a record from a foreign file is converted first.
bool IsKept(const RecordDesc &description, const KeyDesc &key, const void *record) {
  if (!foreignFile) return IsKeyMaintained(description.number, key.name, record);
  const auto *bytes = static_cast<const std::uint8_t *>(record);
  Image own(bytes, bytes + description.size);
  SetHandleIn(description, own.data(), {});
  ConvertRecordByteOrder(description.number, own.data(), Way::fromForeign);
  return IsKeyMaintained(description.number, key.name, own.data());
}

// The fields of a record by which an index sorts it. `applies` is false if this index does not list the record.
struct KeyValue {
  bool applies;
  KeyData data;

  KeyValue(const RecordDesc &description, const KeyDesc &key, const void *record)
      : applies(IsKept(description, key, record)) {
    if (applies) BuildKey(description, key, record, data.data());
  }
};

void Enter(const RecordDesc &description, const KeyDesc &key, const KeyValue &value, Recid id) {
  Index(description, key).insert(value.data.data(), id);
}

// Removes the record's entry from a key. A missing entry is only logged, as the result is the same.
void TakeOut(const RecordDesc &description, const KeyDesc &key, const KeyValue &value, Recid id) {
  if (!Index(description, key).erase(value.data.data(), id))
    M4Log(0, "D4IndexDelete found no record " + std::to_string(id) + " in " + description.name + ":" + key.name);
}

// Returns false if there is no such record.
bool ReadImage(const RecordDesc &description, Recid id, Image &image, bool withRows, VersionHead &head) {
  const Sector first = FindSegment(id);
  if (first == NoSector) return false;
  try {
    head = NamingFailures(description.variable,
                          [&] { return ReadVersion(first, image, withRows ? LargestVersion : description.size); });
  } catch (const Failure &) {
    // If this is the id of an index, the database is not damaged: a client has sent a wrong id.
    if (IsSegmentOfIndexes(id)) return false;
    throw;
  }
  if (head.kind != RecordVersion || head.number != description.number || head.length < description.size) {
    M4ErrorLogged("D4RecordReadRecid found wrong data/fnr");
    return false;
  }
  return true;
}

bool RefusesSimple(const RecordDesc &description, const char *call) {
  if (description.simple) M4ErrorLogged(std::string(call) + " on simple " + description.name);
  return description.simple;
}

// True if the key has all fields of the record, so that the record itself need not be read.
bool TellsRecord(const RecordDesc &description, const KeyDesc &key) {
  return description.simple || key.segments.size() == description.fields.size();
}

void CopyFound(const RecordDesc &description, const KeyDesc &key, Index::Entry entry, void *record) {
  auto *bytes = static_cast<std::uint8_t *>(std::memset(record, 0, description.size));
  if (description.simple) std::memcpy(bytes, entry.key, std::min<std::int32_t>(key.length, description.size));
  for (const KeySegment &segment : key.segments)
    std::memcpy(bytes + segment.offset, entry.key + segment.keyOffset, segment.length);
}

} // namespace

void EnterInKey(const RecordDesc &record, const KeyDesc &key, const void *data, Recid id) {
  KeyValue value(record, key, data);
  if (!value.applies) return;
  if (record.simple) ClearGaps(record.gaps, value.data.data());
  Enter(record, key, value, id);
}

// ---- stored form -----------------------------------------------------------------------------------------------

Handle D4RecordImage(Register number, const void *record) {
  Image image;
  Pack(DescribeRecord(number), record, image);
  return M4HandleFrom(image.data(), static_cast<std::int32_t>(image.size()));
}

void D4RecordUnpack(Register number, void *record, const void *image, std::int32_t length) {
  Unpack(DescribeRecord(number), record, static_cast<const std::uint8_t *>(image), length);
}

// ---- by id --------------------------------------------------------------------------------------------------------

static const Image &ImageToStore(const RecordDesc &description, const void *record, std::int32_t mostRows) {
  static Image image;
  Pack(description, record, image);
  if (static_cast<std::int64_t>(image.size()) > description.size + LengthSize + mostRows)
    throw Failure{Failure::refused, "The rows of the record take too much room: " + description.name};
  return image;
}

static Recid Insert(Register number, const void *record, std::int32_t seqnr, std::int32_t mostRows) {
  const RecordDesc &description = DescribeRecord(number);
  Recid id = 0;
  const bool stored = Change([&] {
    if (!description.simple)
      id = AddSegment(StoreVersion(RecordVersion, number, ImageToStore(description, record, mostRows), seqnr));
    for (const KeyDesc &key : description.keys) EnterInKey(description, key, record, id);
  });
  return stored ? id : NoRecord;
}

Recid D4RecordInsert(Register number, const void *record, std::int32_t seqnr) {
  return Insert(number, record, seqnr, LargestRowData);
}
Recid D4WidenedInsert(Register number, const void *record, std::int32_t seqnr) {
  return Insert(number, record, seqnr, MostWidenedRows);
}

bool RecordIDUpdate(Register number, Recid id, const void *record, std::int32_t seqnr) {
  const RecordDesc &description = DescribeRecord(number);
  if (RefusesSimple(description, "RecordIDUpdate")) return false;
  bool exists = false;
  const bool stored = Change([&] {
    static Image before;
    VersionHead head;
    exists = ReadImage(description, id, before, false, head);
    if (!exists) return;
    const std::int32_t mostRows = std::max(LargestRowData, head.length - description.size - LengthSize);
    for (const KeyDesc &key : description.keys) {
      const KeyValue from(description, key, before.data()), to(description, key, record);
      if (from.applies && to.applies && std::memcmp(from.data.data(), to.data.data(), key.length) == 0) continue;
      if (from.applies) TakeOut(description, key, from, id);
      if (to.applies) Enter(description, key, to, id);
    }
    const Image &image = ImageToStore(description, record, mostRows);
    const auto replace = [&] { return ReplaceVersion(FindSegment(id), RecordVersion, number, image, seqnr); };
    MoveSegment(id, NamingFailures(description.variable, replace));
  });
  if (!exists && stored) M4ErrorLogged("RecordIDUpdate on non existing record");
  return exists && stored;
}

bool D4RecordIDDelete(Register number, Recid id) {
  const RecordDesc &description = DescribeRecord(number);
  if (RefusesSimple(description, "D4RecordIDDelete")) return false;
  bool exists = false;
  const bool stored = Change([&] {
    static Image before;
    VersionHead head;
    exists = ReadImage(description, id, before, false, head);
    if (!exists) return;
    for (const KeyDesc &key : description.keys)
      if (const KeyValue value(description, key, before.data()); value.applies) TakeOut(description, key, value, id);
    NamingFailures(description.variable, [id] { ReleaseVersion(FindSegment(id)); });
    RemoveSegment(id);
  });
  if (!exists && stored) M4ErrorLogged("RecordIDDelete on non existing record");
  return exists && stored;
}

bool D4RecordDeleteInKeys(Register number, const void *record) {
  const RecordDesc &description = DescribeRecord(number);
  const KeyDesc *main = description.mainKey();
  bool exists = false;
  const bool stored = Change([&] {
    KeyData whole;
    BuildKey(description, *main, record, whole.data());
    const Index index(description, *main);
    const Index::Entry entry = index.at(index.countBefore(whole.data(), 0, false));
    exists = entry.key && KeyCompare(*main, entry.key, whole.data()) == 0;
    if (!exists) return;
    // The records of this register are stored only in the indexes. This entry has all fields of the record. With them,
    // the loop finds its entries in all indexes, and removes them. `record` may only have the fields of the main key.
    std::memcpy(whole.data(), entry.key, main->length);
    for (const KeyDesc &key : description.keys)
      if (const KeyValue value(description, key, whole.data()); value.applies) TakeOut(description, key, value, 0);
  });
  return exists && stored;
}

// The bytes of the record that was read last.
static Image lastRead;

// Loads a record ahead. It is taken to be as long as the last one, as its length is not known yet.
static void Expect(Recid id) { ExpectSegment(id, static_cast<std::int32_t>(lastRead.size())); }
void D4ExpectRecord(Recid id) {
  Look([id] { Expect(id); });
}

bool D4RecordReadRecid(Register number, Recid id, void *record, std::int32_t *seqnr) {
  const RecordDesc &description = DescribeRecord(number);
  if (RefusesSimple(description, "D4RecordReadRecid")) return false;
  bool found = false;
  Look([&] {
    VersionHead head;
    if (!ReadImage(description, id, lastRead, HandleIn(description, record) != DetachedRows, head)) return;
    if (seqnr) *seqnr = head.seqnr;
    Unpack(description, record, lastRead.data(), static_cast<std::int32_t>(lastRead.size()));
    found = true;
  });
  return found;
}

// ---- by key -------------------------------------------------------------------------------------------------------

// Searches the key, and calls `use` with the entry if there is one.
template <class Use>
static Found FindInKey(Register number, std::string_view name, const void *record, int fields, bool exact,
                       Search search, Use use) {
  const RecordDesc &description = DescribeRecord(number);
  const KeyDesc *key = FindKeyDesc(description, name);
  Found found;
  if (!key) return found;
  Look([&] {
    const Index index(description, *key);
    KeyData value;
    BuildKey(description, *key, record, value.data());
    const bool forward = search == Search::forward;
    const std::int32_t place = index.countBefore(value.data(), fields, !forward) - !forward;
    // If no record is found, `position` tells where it would have been.
    const std::int32_t count = index.count();
    found.position = std::clamp(place + 1, std::min(1, count), count);
    const Index::Entry entry = index.at(place);
    if (!entry.key || (exact && KeyCompare(*key, entry.key, value.data(), fields) != 0)) return;
    found.id = entry.id;
    use(description, *key, entry);
  });
  return found;
}

Found D4KeySearch(Register number, std::string_view key, const void *record, int fields, bool exact, Search search) {
  return FindInKey(number, key, record, fields, exact, search, [](auto &&...) {});
}

Found D4RecordSearch(Register number, std::string_view key, void *record, int fields, bool exact, Search search) {
  Found found = FindInKey(number, key, record, fields, exact, search,
                          [record](const RecordDesc &description, const KeyDesc &desc, Index::Entry entry) {
                            if (description.simple) CopyFound(description, desc, entry, record);
                          });
  if (found.id > 0 && !D4RecordReadRecid(number, found.id, record)) found.id = NoRecord;
  return found;
}

bool D4KeyReadNth(Register number, std::string_view key, std::int32_t n, void *record, Recid *id) {
  const RecordDesc &description = DescribeRecord(number);
  const KeyDesc *desc = FindKeyDesc(description, key);
  const bool fromKey = desc && TellsRecord(description, *desc);
  Recid found = NoRecord;
  if (desc)
    Look([&] {
      const Index index(description, *desc);
      const Index::Entry entry = index.at(n - 1);
      if (entry.key && fromKey) CopyFound(description, *desc, entry, record);
      if (entry.key && !fromKey) Expect(index.at(n).id); // loads the following record ahead: most callers read it next
      found = entry.id;
    });
  if (found > 0 && !fromKey && !D4RecordReadRecid(number, found, record)) found = NoRecord;
  if (id) *id = found;
  return found != NoRecord;
}

std::int32_t D4KeyCount(Register number, std::string_view key) {
  const RecordDesc &description = DescribeRecord(number);
  const KeyDesc *desc = FindKeyDesc(description, key);
  std::int32_t count = 0;
  if (desc) Look([&] { count = Index(description, *desc).count(); });
  return count;
}

int D4KeyDepth(Register number, std::string_view key) {
  const RecordDesc &description = DescribeRecord(number);
  const KeyDesc *desc = FindKeyDesc(description, key);
  int depth = 0;
  if (desc)
    Look([&] { depth = Index(description, *desc).levels() + (description.simple ? 0 : Header().segmentLevels); });
  return depth;
}
