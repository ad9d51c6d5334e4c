#include "exchange/text/fields.h"

#include "core/m4val.h"
#include "database/records/imports.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

// Decimals that are always written. Of the others only those that count.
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
  // Without decimals the separator goes too.
  if (size > 0 && size + 7 == all.size()) size--;
  return all.view().substr(0, size);
}

m4val AmountFromFile(std::string_view text, FieldType type) {
  const m4val amount = TextToM4Val(text);
  return type == ftNegated ? M4ValNegate(amount) : amount;
}

// Elsewhere a year from 2064 on is taken for the one a century before, as nobody types such dates.
tLongDate DateFromFile(std::string_view text) {
  tLongDate date = TextToDate(text);
  int digits = 0, number = 0;
  for (std::size_t i = 0; i <= text.size(); i++) {
    if (i < text.size() && text[i] >= '0' && text[i] <= '9') {
      number = digits++ < 4 ? number * 10 + (text[i] - '0') : 0;
    } else {
      if (digits == 4) date.year = static_cast<std::int16_t>(number);
      digits = number = 0;
    }
  }
  return date;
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

// ---- what is read whole ---------------------------------------------------------------------------------------------

bool IsDigit(char character) { return character >= '0' && character <= '9'; }

std::string_view Trimmed(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  return text.substr(0, text.find_last_not_of(' ') + 1);
}

// A sign, digits that today's thousands separator may part, and decimals.
bool IsNumber(std::string_view text) {
  const auto isSeparator = [](const Str<1> &separator, char character) {
    return !separator.empty() && separator[0] == character;
  };
  if (text.starts_with('-')) text.remove_prefix(1);
  bool hasDigit = false, hasPoint = false;
  for (const char character : text) {
    const bool isThousands = isSeparator(formats.thousandsSeparator, character);
    const bool isPoint = isSeparator(formats.decimalSeparator, character) || (character == '.' && !isThousands);
    if (isPoint && hasPoint) return false;
    if (!IsDigit(character) && !isPoint && !isThousands) return false;
    hasDigit |= IsDigit(character);
    hasPoint |= isPoint;
  }
  return hasDigit;
}

bool IsWholeNumber(std::string_view text, std::int64_t most) {
  if (!IsNumber(text)) return false;
  const m4val number = TextToM4Val(text);
  return !number.isBlank() && M4ValRound(number, 0) == number && M4ValAbs(number) <= m4val(static_cast<long>(most));
}

// Day and month stand in the text as they were read. Otherwise there is no such day, or it was completed with another one.
bool IsDate(std::string_view text) {
  if (text.find_first_not_of("0123456789-./: ") != text.npos) return false;
  std::vector<int> numbers; // of one or two digits, as dates are read
  bool isOpen = false;
  for (const char character : text) {
    if (IsDigit(character) && isOpen)
      numbers.back() = numbers.back() * 10 + (character - '0');
    else if (IsDigit(character))
      numbers.push_back(character - '0');
    isOpen = IsDigit(character) && !isOpen;
  }
  if (numbers.size() != 3 && numbers.size() != 4) return false;
  const tLongDate date = DateFromFile(text);
  for (const int part : {date.day, date.month}) {
    const auto found = std::ranges::find(numbers, part);
    if (found == numbers.end()) return false;
    numbers.erase(found);
  }
  return true;
}

// Two columns of a window can show one amount. Only the text of both together tells what it is.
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
  text = Trimmed(text);
  if (text.empty()) return true;
  if (IsTextType(field.type)) return text.size() <= static_cast<std::size_t>(field.length);
  if (IsAmountType(field.type)) return IsNumber(text) && !TextToM4Val(text).isBlank();
  switch (field.type) {
  case ftNumber: return text == "S" || text == "s" || IsWholeNumber(text, INT32_MAX);
  case ftLong: return IsWholeNumber(text, INT32_MAX);
  case ftInt:
  case ftInt2:
  case ftChar:
  case ftValue: return IsWholeNumber(text, INT16_MAX);
  case ftDate: return IsDate(text);
  default: return true;
  }
}

void FieldFromFile(const FieldDesc &field, void *value, std::string_view text) {
  // What people write has the decimals of the field; what the program worked out may have more.
  if (restoringBackup && IsAmountType(field.type) && !IsHalfAnAmount(field.type))
    return Store(value, AmountFromFile(text, field.type));
  switch (field.type) {
  case ftNumber: // S asks for the next number
    if (text.find_first_of("0123456789") == text.npos) text = {};
    break;
  case ftValue: return Store(value, static_cast<std::int16_t>(TextToInt(text)));
  case ftRaw32: return Store(value, TextToInt(text));
  case ftStamp: return Store(value, text.empty() ? TimeStamp() : StampFromFile(text));
  case ftDate: return Store(value, text.empty() ? tLongDate() : DateFromFile(text));
  default: break;
  }
  Str2Field(value, field.type, field.length, text);
}
