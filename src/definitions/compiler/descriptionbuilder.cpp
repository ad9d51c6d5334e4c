/*
 * Turns a sequence of calls into descriptions of registers and blocks, working out the byte
 * positions of fields, the layout of keys and the sizes of rows and records. One register or block
 * is open at a time: beginRecord or beginBlock opens it, and end completes its size, checks its
 * keys and resets the state. The fields of a register have to come before its keys, which refer to
 * them by index. After a mistake is reported, most calls still add what they were given, so that
 * later calls have something to work on. finish counts the keys of all registers together.
 */
#include "definitions/compiler/descriptionbuilder.h"

#include "definitions/compiler/format.h"

#include <algorithm>

namespace {

constexpr int LongestKey = 153; // in bytes; the database cannot read longer keys
constexpr int MostKeys = 449;   // keys (indexes) that all registers of a database can have together
// A node consists of its head and of entries, each with an entry head and a key. keySegment works
// out from this how many entries fit.
constexpr int NodeSize = 504, NodeHead = 8, EntryHead = 12;

// Relies on integer division: 5 rounded up to 4 is 8 / 4 * 4 = 8, while 8 gives 11 / 4 * 4 = 8 and
// stays as it is.
int RoundUp(int size, int to) { return (size + to - 1) / to * to; }

// The result points into the list, so it is valid only until the list grows. It is null if nothing
// has the name.
template <class T> const T *Named(const std::vector<T> &list, std::string_view name) {
  const auto found = std::ranges::find(list, name, &T::name);
  return found == list.end() ? nullptr : &*found;
}

const KeyDesc *MainKey(const RecordDesc &record) {
  const auto found = std::ranges::find(record.keys, true, &KeyDesc::main);
  return found == record.keys.end() ? nullptr : &*found;
}

// Whether the field fits into a gap between other fields, from byte `place` on. Fields of other kinds of rows may use
// the same bytes.
bool FillsGap(const std::vector<FieldDesc> &fields, std::int32_t end, const FieldDesc &field, int place) {
  // The field has to end within the bytes used so far; one that reaches beyond them is no gap
  // filler but is placed at the end. A place of -1 never fits.
  const std::int32_t behind = place + field.storage();
  if (place < 0 || behind > end || place % FieldAlignment(field.type) != 0) return false;
  // Two fields overlap if each begins before the other ends. A field of 4 bytes at 4 fits between
  // one that ends at 4 and one that begins at 8.
  return std::ranges::none_of(fields, [&](const FieldDesc &other) {
    return other.kind == field.kind && other.offset < behind && place < other.offset + other.storage();
  });
}

// Asks with length 1, so that this judges only the type. The length of a text is checked
// separately in place.
bool HasStorage(FieldType type) { return FieldStorage(type, 1) > 0; }

// Whether records can be sorted by a field of this type, as a key needs it. The database cannot compare the other
// types.
bool HasOrder(FieldType type) {
  constexpr FieldType unordered[] = {ftPassword, ftRaw32, ftDec4, ftDec5, ftSecondName};
  return !IsHandleType(type) && std::ranges::count(unordered, type) == 0;
}

} // namespace

void DescriptionBuilder::beginRecord(Register number, std::string_view variable, std::string_view section,
                                     bool simple) {
  if (number < 1 || number > LastRegister) faults_.add(Format("register {} is outside 1 to {}", number, LastRegister));
  // Runs before the new record is added, as that would otherwise be found as its own duplicate.
  for (const RecordDesc &other : records)
    if (other.number == number)
      faults_.add(Format("Already defined {}: register {} is already {}", variable, number, other.variable));
  block_ = nullptr;
  rows_ = nullptr;
  // Adding a record may move the earlier ones in memory, so this pointer holds only until the next
  // record is added.
  record_ = &records.emplace_back();
  record_->number = number;
  record_->name = record_->variable = variable;
  record_->tag = section;
  record_->simple = simple;
}

void DescriptionBuilder::beginBlock(BlockNumber number, std::string_view variable, std::string_view section) {
  for (const BlockDesc &other : blocks)
    if (other.number == number) faults_.add(Format("block {} is already {}", number, other.variable));
  if (number < 1) faults_.add(Format("{} is no number of a block", number));
  for (const auto &[name, what] : {std::pair(variable, "cvname"), {section, "tagname"}})
    if (name.size() > 20) faults_.add(Format("Too long {}: the names of a block have at most 20 characters", what));
  record_ = nullptr;
  rows_ = nullptr;
  block_ = &blocks.emplace_back();
  block_->number = number;
  block_->name = block_->variable = variable;
  block_->tag = section;
}

// Null if neither a register nor a block is open.
std::vector<FieldDesc> *DescriptionBuilder::openFields() {
  return record_ ? &record_->fields : block_ ? &block_->fields : nullptr;
}

// Adds a field at the byte `place`, or behind the other fields if that is -1. `end` is the first byte behind the fields
// added so far.
void DescriptionBuilder::place(std::vector<FieldDesc> &fields, std::int32_t &end, FieldDesc field, int place) {
  if (!HasStorage(field.type) && field.type != ftSecondName)
    faults_.add(Format("{} has a type that records cannot keep", field.name));
  if (IsTextType(field.type) && (field.length < 1 || field.length > 255))
    faults_.add(Format("{} is a text and needs a length from 1 to 255", field.name));
  // Rows of different kinds may use the same name, but within one kind it has to be unique.
  for (const FieldDesc &other : fields)
    if (other.name == field.name && other.kind == field.kind)
      faults_.add(Format("there are two fields {}", field.name));

  // The position that follows from the fields so far: behind 5 bytes, a type with alignment 4 goes
  // to byte 8.
  field.offset = RoundUp(end, FieldAlignment(field.type));
  if (field.type == ftSecondName) {
    // An alias is another name for a field: for the one at byte `place`, or without a place (-1) for the next one in
    // the description.
    field.offset = place >= 0 ? place : end;
  } else if (FillsGap(fields, end, field, place)) {
    // The field lies wholly among the bytes already used, so `end` does not move.
    field.offset = place;
  } else {
    // With `end` at 10 and alignment 4, the field would lie at 12. If the description says 16,
    // this is reported, and 16 is then used for the field and those behind it. After a field of
    // unknown type, the written place is accepted without a report.
    if (place >= 0 && place != field.offset && placeIsKnown_) {
      faults_.add(Format(
          "{} belongs to byte {} but comes to lie at {}; stored records rely on it, so add new fields at the end",
          field.name, place, field.offset));
      isMisplaced_ = true;
    }
    // One wrong position is reported only once: the next fields are checked as if it were right.
    if (place >= 0) field.offset = place;
    // A written place makes the position certain again, so the checks resume with the next field.
    placeIsKnown_ |= place >= 0;
    end = field.offset + field.storage();
  }
  fields.push_back(std::move(field));
}

void DescriptionBuilder::field(std::string_view name, FieldType type, int length, int flags, int position) {
  std::vector<FieldDesc> *fields = openFields();
  if (!fields) return faults_.add(Format("the field {} belongs to no register or block", name));
  // Keys are laid out as soon as their segments are added. In a simple register, they take their
  // length from the size of the record, which a later field would change.
  if (record_ && !record_->keys.empty()) faults_.add(Format("the field {} has to stand before the keys", name));
  std::int32_t &size = record_ ? record_->size : block_->size;
  place(*fields, size, {std::string(name), type, 0, std::int16_t(length), std::int16_t(flags)}, position);
  if (!record_) return;
  const std::int32_t offset = fields->back().offset;
  // Only a text field of at least 5 characters counts as the sign.
  if (name == "Sign" && IsTextType(type) && length >= 5) record_->signOffset = offset;
  if (type == ftRows) record_->rowsOffset = offset;
  // Keeps the position of the first such field; later ones do not change it.
  if (IsHandleType(type) && record_->handleOffset < 0) record_->handleOffset = offset;
}

// The size of this field is unknown, so the position of the next one cannot be checked.
void DescriptionBuilder::unknownField(std::string_view name) {
  unknown_.emplace(name);
  placeIsKnown_ = false;
}

void DescriptionBuilder::mainKey(std::string_view name, bool automaticNumber) { key(name, true, automaticNumber); }
void DescriptionBuilder::otherKey(std::string_view name) { key(name, false, false); }

void DescriptionBuilder::key(std::string_view name, bool main, bool automaticNumber) {
  if (!record_) return faults_.add(Format("the key {} belongs to no register", name));
  if (Named(record_->keys, name)) faults_.add(Format("there are two keys {}", name));
  if (main && MainKey(*record_)) faults_.add(Format("Too many MainKeys {}", record_->variable));
  KeyDesc &key = record_->keys.emplace_back();
  key.name = name;
  // Counts through all registers. With the default start of 1, the first key gets 2, which is why
  // finish subtracts 1.
  key.slot = ++lastKeySlot_;
  key.main = main;
  key.automaticNumber = automaticNumber;
}

void DescriptionBuilder::keySegment(std::string_view name) {
  if (!record_ || record_->keys.empty()) return faults_.add(Format("{} belongs to no key", name));
  KeyDesc &key = record_->keys.back();
  const FieldDesc *field = Named(record_->fields, name);
  // The mistake in the field itself was already reported.
  if (!field && unknown_.contains(name)) return;
  if (!field) return faults_.add(Format("KeySegment not found: key {} names {}, which is no field", key.name, name));
  if (!HasOrder(field->type))
    faults_.add(Format("key {} names {}, which has a type that nothing can be ordered by", key.name, name));
  KeySegment segment;
  // The index is the distance from the first field, as `field` points into the same vector.
  segment.field = std::int16_t(field - record_->fields.data());
  segment.length = std::int16_t(field->storage());
  segment.offset = field->offset;
  segment.type = field->type;
  // The key of a simple register has the layout of the whole record, so each segment lies where
  // its field does. Otherwise segments follow each other with alignment: behind a text of 5 bytes,
  // a 4-byte number goes to 8 and makes the key 12 bytes long.
  segment.keyOffset = record_->simple ? field->offset : RoundUp(key.length, FieldAlignment(field->type));
  // Lets the check below report a key only once, at the segment that makes it too long.
  const int before = key.length;
  key.length = std::int16_t(record_->simple ? RoundUp(record_->size, 4) : segment.keyOffset + segment.length);
  // Worked out anew with each segment, as the key grows. A key of 12 bytes gives 496 / 24 = 20
  // entries. At the limit of 153 bytes, 496 / 165 still gives 3.
  key.entriesPerNode = std::int16_t(std::max((NodeSize - NodeHead) / (key.length + EntryHead), 3));
  key.segments.push_back(segment);
  // A misplaced field makes the calculated sizes wrong. Then only that field is reported, and not the key.
  if (key.length > LongestKey && before <= LongestKey && !isMisplaced_)
    faults_.add(Format("Stort index: key {} has {} bytes with {}, more than the {} that a key may have", key.name,
                       key.length, name, LongestKey));
}

void DescriptionBuilder::beginRows(std::string_view name, int kinds) {
  if (!record_ && !block_) return faults_.add("these rows belong to no register or block");
  std::optional<RowDesc> &rows = record_ ? record_->rows : block_->rows;
  if (rows) faults_.add("there can be only one set of rows");
  if (block_ && !block_->fields.empty()) faults_.add("a block has either fields or rows");
  // A second set of rows replaces the first after the report.
  rows_ = &rows.emplace();
  rows_->name = name;
  rows_->kinds = std::int16_t(kinds);
  // Fields belong to kind 1 until rowKind is called.
  kind_ = 1;
  kindEnd_ = 0;
}

void DescriptionBuilder::rowKind(int kind) {
  if (!rows_) return faults_.add("a kind of row belongs to no rows");
  kind_ = std::int16_t(kind);
  // The fields of each kind begin at byte 0 again, as the kinds share their bytes.
  kindEnd_ = 0;
  rows_->kinds = std::max(rows_->kinds, kind_);
}

void DescriptionBuilder::rowField(std::string_view name, FieldType type, int length, int flags, int position) {
  if (!rows_) return faults_.add(Format("{} belongs to no rows", name));
  place(rows_->fields, kindEnd_, {std::string(name), type, 0, std::int16_t(length), std::int16_t(flags), kind_},
        position);
  // The row has to hold its longest kind.
  rows_->size = std::max(rows_->size, kindEnd_);
}

int DescriptionBuilder::rowSize() const { return rows_ ? RoundUp(rows_->size, 4) : 0; }

// Does nothing if no rows are open, so end can call it whether or not the rows were ended before.
void DescriptionBuilder::endRows() {
  if (!rows_) return;
  rows_->size = RoundUp(rows_->size, 4);
  if (rows_->fields.empty() && unknown_.empty()) faults_.add("rows without a field");
  // A block with rows has no fields of its own, so its size is that of one row.
  if (block_) block_->size = rows_->size;
  rows_ = nullptr;
}

void DescriptionBuilder::end() {
  // Has to come first, because it sets the size of a block with rows.
  endRows();
  if (record_) {
    record_->size = RoundUp(record_->size, 4);
    if (record_->fields.empty() && unknown_.empty())
      faults_.add(Format("Record desc missing {}: it has no fields", record_->variable));
    if (record_->rows && record_->rowsOffset < 0) faults_.add("a register with rows needs a field of the type rows");
    // keySegment leaves out fields with a reported mistake, so with such fields a key could seem
    // to lack a part that the description does name.
    if (unknown_.empty()) checkKeys(*record_);
  }
  if (block_) {
    block_->size = RoundUp(block_->size, 4);
    if (block_->fields.empty() && !block_->rows && unknown_.empty())
      faults_.add(Format("Block desc missing {}: it has no fields", block_->variable));
  }
  record_ = nullptr;
  block_ = nullptr;
  unknown_.clear();
  placeIsKnown_ = true;
  isMisplaced_ = false;
}

void DescriptionBuilder::checkKeys(const RecordDesc &record) {
  const KeyDesc *main = MainKey(record);
  if (!main) return faults_.add(Format("No MainKey {}", record.variable));
  const auto has = [](const KeyDesc &key, const KeySegment &wanted) {
    return std::ranges::any_of(key.segments, [&](const KeySegment &segment) { return segment.field == wanted.field; });
  };
  for (const KeyDesc &key : record.keys) {
    // No two entries of an index may be equal. So every key needs the fields of the main key, in which no two records
    // have the same values.
    for (const KeySegment &segment : main->segments)
      if (!has(key, segment))
        faults_.add(Format("key {} lacks {}, a field of the main key", key.name, record.fields[segment.field].name));
  }
}

void DescriptionBuilder::finish() {
  if (lastKeySlot_ - 1 > MostKeys)
    faults_.add(Format("all registers together have {} keys, more than the {} that a database can hold",
                       lastKeySlot_ - 1, MostKeys));
}
