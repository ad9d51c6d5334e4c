#include "definitions/script/stack.h"

#include "core/m4val.h"
#include "definitions/buffers.h"
#include "definitions/script/fault.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

[[noreturn]] void Fail(const char *message) { throw ScriptFault{message}; }

// Cuts off the decimals. A number that does not fit into 16 bits wraps around.
std::int16_t ToInteger(double number) {
  return std::abs(number) < 1e18 ? static_cast<std::int16_t>(static_cast<std::int64_t>(number)) : 0;
}

} // namespace

ScriptStack::Owned::~Owned() {
  if (isRow)
    M4DisposeHandle(buffer);
  else
    DisposeRecordBuffer(record.number, buffer);
}

ScriptStack::Value &ScriptStack::add(ScriptType type) {
  if (count_ == mostValues) Fail("Stack full");
  Value &value = values_[count_++];
  value.type = type;
  value.owner = false;
  return value;
}

void ScriptStack::dropTo(int count) {
  if (count < 0) Fail("Stack empty");
  while (count_ > count) {
    const Value &value = values_[--count_];
    if (value.type == ScriptType::text) textsUsed_ = value.text.begin;
    if (value.owner) owned_.pop_back();
  }
}

void ScriptStack::push(std::string_view text, int room) {
  room = std::max(room, static_cast<int>(text.size()));
  if (textsUsed_ + room > textRoom) Fail("String area full");
  Value &value = add(ScriptType::text);
  value.text = {static_cast<std::uint16_t>(textsUsed_), static_cast<std::uint16_t>(text.size()),
                static_cast<std::uint16_t>(room)};
  if (!text.empty()) std::memmove(texts_.data() + textsUsed_, text.data(), text.size());
  textsUsed_ += room;
}

void ScriptStack::pushCopy(int place) {
  if (const Value original = at(place); original.type == ScriptType::text) {
    push(text(place));
  } else {
    Value &copy = add(original.type);
    copy = original;
    copy.owner = false;
  }
}

void ScriptStack::pushVariable(ScriptType type, Register number) {
  switch (type) {
  case ScriptType::boolean: return push(false);
  case ScriptType::integer: return push(0);
  case ScriptType::real: return push(0.0);
  case ScriptType::text: return push(std::string_view(), textVariable);
  default: break;
  }
  const bool isRow = type == ScriptType::row;
  const int size = isRow ? MatRowSize(number) : type == ScriptType::record ? RecordTypeSize(number) : 0;
  if (size <= 0) Fail("Unkown type in Make_var");

  auto owned = std::make_unique<Owned>(ScriptRecord{number, nullptr}, Handle(), isRow);
  if (isRow)
    owned->record.data = M4LockHandle(owned->buffer = M4NewHandle(size));
  else
    owned->record.data = NewRecordBuffer(number, owned->buffer);
  if (!owned->record.data) Fail("Stack full");
  constexpr std::int16_t ordinary = 1;
  if (isRow && DescribeRecord(number).rows->kinds > 1) std::memcpy(owned->record.data, &ordinary, sizeof ordinary);
  Value &value = add(type);
  value.owner = true;
  value.record = &owned->record;
  owned_.push_back(std::move(owned));
}

// ---- reading -------------------------------------------------------------------------------------------------

const ScriptStack::Value &ScriptStack::at(int place) const {
  if (place < 0 || place >= count_) Fail("Stack empty");
  return values_[place];
}

const ScriptStack::Value &ScriptStack::at(int place, ScriptType type, const char *message) const {
  const Value &value = at(place);
  if (value.type != type) Fail(message);
  return value;
}

std::int16_t ScriptStack::whole(int place) const {
  return at(place).type == ScriptType::boolean ? boolean(place) : integer(place);
}

double ScriptStack::real(int place) const {
  const Value &value = at(place);
  if (value.type == ScriptType::real) return value.real;
  if (value.type != ScriptType::integer && value.type != ScriptType::boolean) Fail("Unkown type in Pop_real");
  return value.whole;
}

std::string_view ScriptStack::text(int place) const {
  const Text &text = at(place, ScriptType::text, "Unkown type in Cvt_str").text;
  return {texts_.data() + text.begin, text.length};
}

ScriptRecord &ScriptStack::record(int place) const {
  return *at(place, ScriptType::record, "Pop_record with wrong datatype").record;
}

ScriptRow ScriptStack::row(int place) const {
  const ScriptRecord &row = *at(place, ScriptType::row, "Pop_row with wrong datatype").record;
  return {row.number, row.data};
}

// Ends the script if the field does not exist. Otherwise a script that goes through 1000 records would show 1000
// messages.
void ScriptStack::expectField(int place, std::string_view name) const {
  const bool isRow = at(place).type == ScriptType::row;
  const RecordDesc &record = DescribeRecord(isRow ? row(place).number : this->record(place).number);
  const auto &fields = isRow ? record.rows->fields : record.fields;
  if (std::ranges::find(fields, name, &FieldDesc::name) == fields.end())
    throw ScriptFault{record.variable + " has no field " + std::string(name)};
}

str255 ScriptStack::field(int place, std::string_view name) const {
  expectField(place, name);
  if (at(place).type == ScriptType::row) return RowF3Get(row(place).number, row(place).data, name);
  return F3Get(record(place).number, record(place).data, name);
}

void ScriptStack::setField(int place, std::string_view name, std::string_view text) {
  expectField(place, name);
  if (at(place).type == ScriptType::row)
    RowF3Set(row(place).number, row(place).data, name, text);
  else
    F3Set(record(place).number, record(place).data, name, text);
}

// ---- changing ------------------------------------------------------------------------------------------------

void ScriptStack::store(int place) {
  const Value &from = at(count_ - 1);
  if (at(place).type != from.type || from.type == ScriptType::record || from.type == ScriptType::row)
    Fail("Unkown type in Put_var");
  Value &to = values_[place];
  if (from.type != ScriptType::text) {
    to = from;
    return;
  }
  to.text.length = std::min(from.text.length, to.text.room);
  std::memmove(texts_.data() + to.text.begin, texts_.data() + from.text.begin, to.text.length);
}

void ScriptStack::convertTop(ScriptType type, int decimals) {
  const int top = count_ - 1;
  const ScriptType now = at(top).type;
  if (now == type) return;
  const bool isText = now == ScriptType::text;
  if (type == ScriptType::text) {
    const str255 text = now == ScriptType::real ? RealToText(real(top), decimals) : IntToText(whole(top));
    drop();
    push(text.view());
  } else if (type == ScriptType::real || type == ScriptType::integer) {
    const double number = isText ? TextToReal(text(top)) : real(top);
    drop();
    if (type == ScriptType::real)
      push(number);
    else
      push(ToInteger(number));
  } else {
    Fail("Unkown type in Cvt_bool");
  }
}

void ScriptStack::widenTopText() {
  text(count_ - 1);
  Text &text = values_[count_ - 1].text;
  if (text.room >= textVariable) return;
  if (text.begin + textVariable > textRoom) Fail("String area full");
  text.room = textVariable;
  textsUsed_ = text.begin + textVariable;
}

void ScriptStack::joinTexts() {
  const std::string_view right = text(count_ - 1);
  text(count_ - 2);
  Text &left = values_[count_ - 2].text;
  std::memmove(texts_.data() + left.begin + left.length, right.data(), right.size());
  left.length += static_cast<std::uint16_t>(right.size());
  left.room = left.length;
  drop();
  textsUsed_ = left.begin + left.length;
}
