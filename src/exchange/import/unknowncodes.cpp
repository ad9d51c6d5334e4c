#include "exchange/import/unknowncodes.h"

#include "blocks/AccConvBlock.h"
#include "classes/stock.h"
#include "classes/system.h"
#include "core/handle.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "exchange/import/mentions.h"
#include "messages/Moving.h"
#include "registers/AccountVc.h"
#include "registers/PayTermsVc.h"
#include "windows/lists/choices.h"

#include <algorithm>
#include <set>

namespace {

// Returns the main key of a register if it is a code, such as the item code. Returns null for other registers, such as
// invoices, whose key is a number.
const KeyDesc *KeyOfCode(Register number) {
  const KeyDesc *key = number > 0 ? DescribeRecord(number).mainKey() : nullptr;
  return key && key->segments.size() == 1 && IsTextType(key->segments[0].type) ? key : nullptr;
}

// When users choose an item for a time sheet, they see only some of the items. But the code of any item is valid there,
// so it is looked up among all items.
int PickOf(int pick) { return pick == ActivityPickClass ? ItemPickClass : pick; }

bool IsPickedByCode(int pick) {
  const WindowDesc &window = GetWindowDef(pick);
  return pick > 0 && (window.record ? KeyOfCode(window.record) != nullptr : ChoicesInSettings(pick).has_value());
}

std::string_view TextAt(const void *data, std::int32_t offset) {
  const auto *text = static_cast<const char *>(data) + offset;
  return {text + 1, static_cast<unsigned char>(*text)};
}

std::int16_t KindOf(const std::byte *row, std::int16_t offset) {
  std::int16_t kind = 1;
  if (offset >= 0) std::memcpy(&kind, row + offset, sizeof kind);
  return kind;
}

bool IsInSettings(int pick, const std::string &code) {
  const auto choices = ChoicesInSettings(pick);
  return std::ranges::find(*choices, code, &Choice::code) != choices->end();
}

// Whether the code exists. A payment mode is also valid in a field for payment terms. A code in AccConvBlock, which
// stands for several accounts, is also valid in a field for an account.
bool HasCode(int pick, const std::string &code) {
  const Register number = GetWindowDef(pick).record;
  if (!number) return IsInSettings(pick, code);
  if (number == PayTermsVc::number && IsInSettings(PayModePickClass, code)) return true;
  if (number == AccountVc::number && FindSettings(&AccConvBlock::Code, std::string_view(code))) return true;
  const RecordBuffer record(number);
  const KeySegment &segment = KeyOfCode(number)->segments[0];
  const FieldDesc &field = DescribeRecord(number).fields[segment.field];
  Str2Field(static_cast<std::byte *>(record.get()) + segment.offset, field.type, field.length, code);
  return RecordExists(number, record.get());
}

} // namespace

const std::vector<UnknownCodes::Place> &UnknownCodes::placesIn(Register number) {
  const auto [found, isFirst] = places_.try_emplace(number);
  if (!isFirst) return found->second;
  std::int16_t kindOffset = -1;
  const auto add = [&](const auto &item, const std::string &caption, std::int16_t rowKind) {
    // Fields for persons are left out (they have another type): they may contain a whole name in place of a code.
    const bool isCode = item.type == ftCode || item.type == ftUpper;
    const int pick = PickOf(item.pick);
    if (!isCode || !IsPickedByCode(pick) || GetWindowDef(pick).record == number) return;
    found->second.push_back({item.offset, rowKind, kindOffset, item.type == ftUpper, &used_[{pick, caption}]});
  };
  for (const WindowDesc &window : TheLanguage().windows) {
    if (window.type != wtRecord || window.record != number) continue;
    for (const FieldItem &field : window.fields) add(field, field.caption, 0);
    if (!window.matrices.empty()) kindOffset = window.matrices[0].kindOffset;
    for (const MatrixColumn &column : window.columns) add(column, column.heading, column.rowKind);
    break;
  }
  return found->second;
}

void UnknownCodes::add(Register number, const void *record) {
  const RecordDesc &desc = DescribeRecord(number);
  const auto note = [](const Place &place, const void *data) {
    std::string_view text = TextAt(data, place.offset);
    while (!text.empty()) {
      const std::size_t end = place.isList ? std::min(text.find(','), text.size()) : text.size();
      const std::string_view code = text.substr(0, end);
      if (end > 0 && !place.codes->contains(code)) place.codes->emplace(code);
      text.remove_prefix(std::min(end + 1, text.size()));
    }
  };
  const std::vector<Place> &places = placesIn(number);
  for (const Place &place : places)
    if (place.rowKind == 0) note(place, record);
  if (!desc.rows || desc.rowsOffset < 0) return;
  Handle rows;
  std::memcpy(&rows, static_cast<const std::byte *>(record) + desc.rowsOffset, sizeof rows);
  const auto *data = static_cast<const std::byte *>(M4HandleData(rows));
  for (std::int32_t at = 0; at + desc.rows->size <= M4GetHandleSize(rows); at += desc.rows->size)
    for (const Place &place : places)
      if (place.rowKind != 0 && place.rowKind == KindOf(data + at, place.kindOffset)) note(place, data + at);
}

void UnknownCodes::tell() const {
  Mentions unknown;
  for (const auto &[caption, codes] : used_)
    for (const std::string &code : std::set(codes.begin(), codes.end()))
      if (!HasCode(caption.pick, code)) unknown.add(caption.text + " " + code);
  unknown.note(msg::CodesUnknown);
}
