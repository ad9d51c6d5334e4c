/*
 * Copies the key fields of a record into one block of bytes, and puts such blocks in order.
 * KeyCompare goes through the fields from first to last, and the first one that differs decides.
 * BeginOf packs the beginning of a key into one number that must sort the same way, so it stops at
 * a field whose order it cannot express. Both depend on foreignFile, because texts from a foreign
 * file have to be converted before they are compared.
 */
#include "database/engine/keys.h"

#include "core/characters.h"
#include "core/date.h"
#include "core/m4val.h"
#include "core/services.h"
#include "database/engine/bytes.h"
#include "definitions/convert.h"

#include <algorithm>
#include <cstring>

namespace {

// A subtraction could overflow, as with -2147483648 and 1.
int Order(auto a, auto b) { return (a > b) - (a < b); }

int CompareTexts(const std::uint8_t *a, const std::uint8_t *b, int storage) {
  // Saves time: most keys that are compared begin with equal fields.
  if (std::memcmp(a, b, storage) == 0) return 0;
  const auto text = [storage](const std::uint8_t *field) {
    // The first byte of a text is its length. The limit keeps a wrong length from reading into the
    // next field.
    return std::string_view(reinterpret_cast<const char *>(field + 1), std::min<int>(field[0], storage - 1));
  };
  // The file is from a machine with another character set. PStrCompareN only compares texts in the character set of
  // this program, so both texts are converted first.
  if (foreignFile)
    return PStrCompareN(storage, ConvertText(text(a), Way::fromForeign), ConvertText(text(b), Way::fromForeign));
  return PStrCompareN(storage, text(a), text(b));
}

int CompareAmounts(const std::uint8_t *a, const std::uint8_t *b) {
  m4val left, right;
  std::memcpy(&left, a, sizeof left);
  std::memcpy(&right, b, sizeof right);
  return M4ValCompare(left, right);
}

tLongDate DateAt(const std::uint8_t *at) { return {Get16(at), Get16(at + 2), Get16(at + 4)}; }

int CompareValues(FieldType type, int length, const std::uint8_t *a, const std::uint8_t *b) {
  switch (type) {
  case ftText:
  case ftUpper:
  case ftCode: return CompareTexts(a, b, length);
  case ftNumber:
  case ftLong: return Order(Get32(a), Get32(b));
  case ftInt:
  case ftInt2:
  case ftChar:
  case ftValue: return Order(Get16(a), Get16(b));
  case ftDate: return DateCompare(DateAt(a), DateAt(b));
  case ftStamp:
    for (int part = 0; part < 7; part++)
      if (const int order = Order(Get16(a + part * 2), Get16(b + part * 2))) return order;
    return 0;
  case ftAmount:
  case ftDebit:
  case ftCredit:
  case ftSignPercent:
  case ftThousands:
  case ftMillions:
  case ftDec1:
  case ftDec0:
  case ftDec3:
  case ftDec23: return CompareAmounts(a, b);
  // Swapped, so that larger amounts come first: 5 before 3.
  case ftNegated: return CompareAmounts(b, a);
  default: M4ErrorLogged("Unkown datatype in D4DataCompare " + std::to_string(type)); return 0;
  }
}

} // namespace

void BuildKey(const RecordDesc &record, const KeyDesc &key, const void *from, std::uint8_t *to) {
  const auto *bytes = static_cast<const std::uint8_t *>(from);
  // Here the record itself begins with the bytes of the key, so the segments are not needed.
  if (record.simple) {
    std::memcpy(to, bytes, key.length);
    return;
  }
  std::memset(to, 0, key.length); // the gaps between the fields are stored and compared, too
  for (const KeySegment &segment : key.segments)
    std::memcpy(to + segment.keyOffset, bytes + segment.offset, segment.length);
}

int KeyCompare(const KeyDesc &key, const std::uint8_t *a, const std::uint8_t *b, int fields) {
  const std::size_t count = fields > 0 ? std::min<std::size_t>(fields, key.segments.size()) : key.segments.size();
  for (std::size_t i = 0; i < count; i++) {
    const KeySegment &segment = key.segments[i];
    if (const int order = CompareValues(segment.type, segment.length, a + segment.keyOffset, b + segment.keyOffset))
      return order;
  }
  return 0;
}

KeyBegin BeginOf(const KeyDesc &key, const std::uint8_t *value) {
  int room = sizeof(KeyBegin) * 8;
  KeyBegin begin = 0;
  // Fills the number from its highest bit down. What no longer fits loses its low bits: after 14
  // characters of 9 bits, 2 bits are left, so the 15th makes `room` -7 and only its upper 2 bits
  // are kept.
  const auto add = [&](int bits, std::uint32_t number) {
    room -= bits;
    begin |= room >= 0 ? KeyBegin(number) << room : KeyBegin(number) >> -room;
  };
  // Flips the sign bit, so that negative numbers come first in an unsigned comparison: -1 becomes
  // 0x7FFF, and 0 becomes 0x8000.
  const auto add16 = [&](const std::uint8_t *at) { add(16, static_cast<std::uint16_t>(Get16(at) ^ 0x8000)); };
  for (const KeySegment &segment : key.segments) {
    const std::uint8_t *const field = value + segment.keyOffset;
    if (IsTextType(segment.type)) {
      if (foreignFile) return begin;
      const int length = std::min<int>(field[0], segment.length - 1);
      for (int i = 1; i <= length && room > 0; i++) add(9, characters.order[field[i]] + 1);
      if (room <= 0) return begin;
      add(9, 0); // marks the end of the text: `Berg` comes before `Berger`, whatever the next field has
      continue;
    }
    switch (segment.type) {
    case ftNumber:
    case ftLong: add(32, static_cast<std::uint32_t>(Get32(field)) ^ 0x80000000); break;
    case ftInt:
    case ftInt2:
    case ftChar:
    case ftValue: add16(field); break;
    case ftDate:
      // The part at offset 4 weighs most. An empty date gives zeros, so no other date gets a
      // smaller number.
      for (const int part : {4, 2, 0}) DateAt(field).empty() ? add(16, 0) : add16(field + part);
      break;
    // Later fields must not be added, as they would decide before this one has been compared. Keys
    // that are equal up to here get equal numbers, which leaves the decision to KeyCompare.
    default: return begin;
    }
    if (room <= 0) break;
  }
  return begin;
}

const KeyDesc *FindKeyDesc(const RecordDesc &record, std::string_view name) {
  if (const KeyDesc *key = record.findKey(name)) return key;
  M4ErrorLogged("Error in key " + std::string(name));
  return record.keys.empty() ? nullptr : &record.keys[0];
}
