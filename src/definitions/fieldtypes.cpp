#include "definitions/fieldtypes.h"

#include "core/date.h"
#include "core/m4val.h"
#include "core/rounding.h"
#include "core/services.h"
#include "core/trimmed.h"
#include "definitions/needs.h"
#include "definitions/valuelists.h"

#include <cstring>

namespace {

// Load and Store copy byte by byte, as a field may begin at an address that is not aligned for its C++ type.
template <class T> T Load(const void *from) {
  T value;
  std::memcpy(static_cast<void *>(&value), from, sizeof value);
  return value;
}
template <class T> void Store(void *to, const T &value) {
  std::memcpy(to, static_cast<const void *>(&value), sizeof value);
}

std::string_view TextIn(const void *value, int length) {
  const auto *bytes = static_cast<const unsigned char *>(value);
  const int size = length > 0 ? std::min<int>(bytes[0], length) : bytes[0];
  return {reinterpret_cast<const char *>(bytes + 1), static_cast<std::size_t>(size)};
}

// Zeros fill the field behind the text, so that equal records are equal byte by byte.
void StoreText(void *field, int length, std::string_view text) {
  auto *bytes = static_cast<char *>(field);
  text = text.substr(0, std::clamp(length, 0, 255));
  std::memset(bytes, 0, FieldStorage(ftText, length));
  bytes[0] = static_cast<char>(text.size());
  text.copy(bytes + 1, text.size());
}

str255 CodeText(std::string_view text) {
  str255 code(Trimmed(text));
  for (std::size_t i = 0; i < code.size(); i++)
    if (code[i] == ' ' || code[i] == ',' || code[i] == ':') code[i] = '_';
  return UpcasePStr(code);
}

// Removes up to `most` characters from the end of an amount: zeros behind the decimal separator, and the separator
// itself if no decimal is left.
str255 TrimDecimals(const str255 &text, int most) {
  const std::string_view all = text;
  const char separator = formats.decimalSeparator.empty() ? '.' : formats.decimalSeparator[0];
  const std::size_t point = all.find(separator);
  if (point == std::string_view::npos) return text;
  std::size_t size = all.size();
  for (; most > 0 && size > point && (all[size - 1] == '0' || all[size - 1] == separator); most--) size--;
  return all.substr(0, size);
}

// The amount in thousands or millions. A blank amount stays blank.
m4val InUnits(const m4val &amount, int unit) { return amount.isBlank() ? amount : amount / m4val(unit); }

// Returns 0 if the number does not fit into 16 bits. TextToInt does the same for 32 bits.
std::int16_t ShortNumber(std::string_view text) {
  const std::int32_t number = TextToInt(text);
  const auto stored = static_cast<std::int16_t>(number);
  return stored == number ? stored : 0;
}

str255 WithUnit(str255 text, std::string_view unit) {
  if (!text.empty()) text += unit;
  return text;
}

str255 StampText(const TimeStamp &stamp) {
  str255 text;
  if (stamp.parts[0] == 0) return text;
  for (int i = 0; i < 6; i++) {
    if (i > 0) text += i < 3 ? "-" : i == 3 ? " " : ".";
    text += Int2Str2(stamp.parts[i], true);
  }
  return text;
}

str255 CharText(std::int16_t code) {
  if (code == 0) return {};
  if (code == 1 || code == 118) code = 18; // older codes of the check mark, which is 18
  const char character = static_cast<char>(code & 0xFF);
  return std::string_view(&character, 1);
}

// How many decimals an amount of this type is shown with.
struct AmountForm {
  int decimals;
  int trimmed; // how many characters TrimDecimals may remove from the end
};
constexpr int All = 255;
AmountForm FormOf(FieldType type) {
  switch (type) {
  case ftDec0: return {0, 0};
  case ftDec1: return {1, 0};
  case ftDec3: return {3, All};
  case ftDec23: return {3, 1};
  case ftDec4: return {4, All};
  case ftDec5: return {5, All};
  default: return {2, 0};
  }
}

} // namespace

int FieldTypeSize(FieldType type) { return IsTextType(type) || IsHandleType(type) ? 0 : FieldStorage(type, 0); }

str255 Field2StrEx(const void *value, FieldType type, int length) {
  switch (type) {
  case ftText: return TextIn(value, length);
  case ftUpper:
  case ftShowUpper:
  case ftCode: return UpcasePStr(TextIn(value, length));
  case ftPassword: return std::string(TextIn(value, length).size(), '*');
  case ftShowBlank: {
    std::string text(TextIn(value, length));
    std::replace(text.begin(), text.end(), '_', ' ');
    return text;
  }

  case ftNumber: {
    const auto number = Load<std::int32_t>(value);
    return number == -1 ? str255() : IntToText(number);
  }
  case ftLong: return IntToText(Load<std::int32_t>(value));
  case ftInt:
  case ftInt2: return IntToText(Load<std::int16_t>(value));
  case ftByte: return *static_cast<const char *>(value) ? "1" : "0";
  case ftChar: return CharText(Load<std::int16_t>(value));
  case ftValue: return ValueListText(length, Load<std::int16_t>(value)).text;

  case ftDate: return DateToText(Load<tLongDate>(value));
  case ftLongDate: return DateToLongText(Load<tLongDate>(value));
  case ftStamp: return StampText(Load<TimeStamp>(value));

  case ftAmount: return M4ValToText(Load<m4val>(value), 2);
  case ftDec0:
  case ftDec1:
  case ftDec3:
  case ftDec23:
  case ftDec4:
  case ftDec5: {
    const AmountForm form = FormOf(type);
    const auto amount = Load<m4val>(value);
    return TrimDecimals(M4ValToText(form.decimals == 0 ? M4ValRound(amount, 0) : amount, form.decimals), form.trimmed);
  }
  case ftNegated: return M4ValToText(M4ValNegate(Load<m4val>(value)), 2);
  case ftDebit: {
    const auto amount = Load<m4val>(value);
    return M4ValSign(amount) < 0 ? str255() : M4ValToText(amount, 2);
  }
  case ftCredit: {
    const auto amount = Load<m4val>(value);
    return M4ValSign(amount) < 0 ? M4ValToText(M4ValNegate(amount), 2) : str255();
  }
  case ftSignPercent: {
    const auto amount = Load<m4val>(value);
    str255 text = WithUnit(M4ValToText(amount, 0), "%");
    return M4ValSign(amount) > 0 ? str255("+" + text.str()) : text;
  }
  case ftPercent: return WithUnit(M4ValToText(Load<m4val>(value), 0), "%");
  case ftThousands: { // one decimal more in Estonia (27), whose amounts are small
    const int decimals = GetCountryCode() == 27 ? 1 : 0;
    return WithUnit(M4ValToText(M4ValRound(InUnits(Load<m4val>(value), 1000), decimals), decimals), "'");
  }
  case ftMillions: return WithUnit(M4ValToText(M4ValRound(InUnits(Load<m4val>(value), 1000000), 0), 0), "\"");

  default: return {};
  }
}

str255 Field2Str(const void *value, FieldType type) { return Field2StrEx(value, type, 0); }

void Str2Field(void *field, FieldType type, int length, std::string_view text) {
  switch (type) {
  case ftText: StoreText(field, length, text); break;
  case ftUpper:
  case ftShowUpper: StoreText(field, length, UpcasePStr(text)); break;
  case ftCode: StoreText(field, length, CodeText(text)); break;
  case ftPassword: // if the user has not changed it, the text is the stars that were shown
    if (text.empty() || text != Field2StrEx(field, type, length).view()) StoreText(field, length, text);
    break;

  case ftNumber: Store<std::int32_t>(field, text.empty() ? -1 : TextToInt(text)); break;
  case ftLong: Store<std::int32_t>(field, TextToInt(text)); break;
  case ftInt:
  case ftInt2:
  case ftChar: Store(field, ShortNumber(text)); break;
  case ftByte: *static_cast<char *>(field) = text.empty() || text == "0" ? 0 : 1; break;
  case ftValue: Store(field, ValueListCode(length, text).code); break;

  case ftDate: {
    auto date = Load<tLongDate>(field);
    if (text.empty())
      date.year = 0; // a date with year 0 is empty
    else
      date = TextToDate(text);
    Store(field, date);
    break;
  }

  case ftAmount:
  case ftDec0:
  case ftDec1:
  case ftDec3:
  case ftDec23:
  case ftDec4:
  case ftDec5: Store(field, RoundToDecimals(TextToM4Val(text), FormOf(type).decimals)); break;
  case ftNegated: Store(field, M4ValNegate(M4ValRound(TextToM4Val(text), 2))); break;
  // The columns "Debit" and "Credit" edit the same field, so an empty "Debit" must not erase a credit amount.
  case ftDebit: {
    const m4val amount = M4ValRound(TextToM4Val(text), 2);
    if (!amount.isBlank() || M4ValSign(Load<m4val>(field)) >= 0) Store(field, amount);
    break;
  }
  case ftCredit: {
    const m4val amount = M4ValRound(TextToM4Val(text), 2);
    if (!amount.isBlank() || M4ValSign(Load<m4val>(field)) < 0) Store(field, M4ValNegate(amount));
    break;
  }
  default: break;
  }
}

bool Str2FieldChanged(void *field, FieldType type, int length, std::string_view text) {
  const str255 before = Field2StrEx(field, type, length);
  Str2Field(field, type, length, text);
  return before != Field2StrEx(field, type, length);
}

void CopyField(void *field, const void *value, FieldType type, int length) {
  if (IsTextType(type) || type == ftShowUpper) {
    const str255 text = TextIn(value, length); // a copy, as `value` and `field` may be the same address
    if (type == ftPassword)
      StoreText(field, length, text);
    else
      Str2Field(field, type, length, text);
  } else {
    std::memmove(field, value, FieldTypeSize(type));
  }
}

void ClearField(void *field, FieldType type, int length) {
  *static_cast<char *>(field) = 0;
  Str2Field(field, type, length, {});
}

void ShowValueMessage(std::string_view text, const void *value, FieldType type) {
  str255 message(text);
  if (value) {
    message += " ";
    message += Field2Str(value, type);
  }
  M4ErrorLogged(message);
}

str255 Int2Str2(int number, bool padded) {
  const str255 digits = IntToText(number);
  return padded && number < 10 ? str255("0" + digits.str()) : digits;
}
