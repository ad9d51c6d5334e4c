#include "exchange/text/fields.h"

#include "core/m4val.h"
#include "database/records/imports.h"
#include "definitions/wholetexts.h"

#include <algorithm>
#include <cstring>

namespace {

// The number of decimals that are written even if they are zeros: with 2, the amount 5 is written as 5.00.
int LeastDecimals(FieldType type) {
  switch (type) {
  case ftDec0:
  case ftDec3:
  case ftDec4:
  case ftDec5: return 0;
  case ftDec1: return 1;
  default: return 2;
  }
}

str255 AmountToFile(const m4val &amount, FieldType type) {
  const str255 all = M4ValToText(type == ftNegated ? M4ValNegate(amount) : amount, 7);
  std::size_t size = all.size();
  const std::size_t least = size - std::min<std::size_t>(size, 7 - LeastDecimals(type));
  while (size > least && all[size - 1] == '0') size--;
  // If no decimals are left, the separator is cut off, too.
  if (size > 0 && size + 7 == all.size()) size--;
  return all.view().substr(0, size);
}

m4val AmountFromFile(std::string_view text, FieldType type) {
  const m4val amount = TextToM4Val(text);
  return type == ftNegated ? M4ValNegate(amount) : amount;
}

TimeStamp StampFromFile(std::string_view text) {
  TimeStamp stamp;
  TextReader reader(text);
  for (int i = 0; i < 6; i++) {
    reader.nonDigits();
    stamp.parts[i] = static_cast<std::int16_t>(TextToInt(reader.digits()));
  }
  return stamp;
}

template <class T> T Load(const void *from) {
  T value;
  std::memcpy(static_cast<void *>(&value), from, sizeof value);
  return value;
}
template <class T> void Store(void *to, const T &value) {
  std::memcpy(to, static_cast<const void *>(&value), sizeof value);
}

// An amount can have a debit and a credit column. The first shows it if it is positive, the second if it is negative.
// Field2Str and Str2Field convert such columns.
constexpr bool IsHalfAnAmount(FieldType type) { return type == ftDebit || type == ftCredit; }

} // namespace

str255 FieldToFile(const FieldDesc &field, const void *value) {
  if (IsTextType(field.type)) return Field2StrEx(value, ftText, field.length);
  if (IsAmountType(field.type) && !IsHalfAnAmount(field.type)) return AmountToFile(Load<m4val>(value), field.type);
  switch (field.type) {
  case ftChar:
  case ftValue: return IntToText(Load<std::int16_t>(value));
  case ftRaw32: return IntToText(Load<std::int32_t>(value));
  default: return Field2Str(value, field.type);
  }
}

bool TakesWholeText(const FieldDesc &field, std::string_view text) {
  if (field.type == ftNumber && (text == "S" || text == "s")) return true; // "S" asks for the next number
  return TakesWholeText(field.type == ftValue ? ftInt : field.type, field.length, text, DateForm::whole);
}

void FieldFromFile(const FieldDesc &field, void *value, std::string_view text) {
  // Shortcuts for empty texts, as most columns of most files are empty.
  if (text.empty() && IsAmountType(field.type) && !IsHalfAnAmount(field.type)) return Store(value, m4val::blank());
  if (text.empty() && IsTextType(field.type) && field.type != ftPassword) return Store(value, '\0');
  // Amounts in a backup are not rounded. Those in other files are rounded to the decimals of the field (Str2Field).
  if (restoringBackup && IsAmountType(field.type) && !IsHalfAnAmount(field.type))
    return Store(value, AmountFromFile(text, field.type));
  switch (field.type) {
  case ftNumber: // "S" asks for the next number, as an empty text does
    if (text.find_first_of("0123456789") == text.npos) text = {};
    break;
  case ftValue: return Store(value, static_cast<std::int16_t>(TextToInt(text)));
  case ftRaw32: return Store(value, TextToInt(text));
  case ftStamp: return Store(value, text.empty() ? TimeStamp() : StampFromFile(text));
  case ftDate: return Store(value, text.empty() ? tLongDate() : TextToDate(text));
  default: break;
  }
  Str2Field(value, field.type, field.length, text);
}
