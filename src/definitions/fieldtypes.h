// Field types: one code decides how a value is stored, shown as text and read from text.
#pragma once

#include "core/text.h"

#include <cstdint>

enum FieldType : std::int16_t {
  ftNone = 0,
  ftText = 1,
  ftAmount = 2,       // money: an m4val with 2 decimals
  ftNumber = 5,       // 32-bit number; -1: empty
  ftDate = 6,         // date, stored as a tLongDate
  ftStamp = 7,        // date and time, stored as a TimeStamp
  ftDebit = 8,        // debit column: m4val, shown only if it is 0 or more
  ftCredit = 9,       // credit column: m4val, shown only if below 0, without the minus
  ftInt = 10,         // 16-bit number
  ftInt2 = 11,        // the same as ftInt; no register of the program uses it
  ftLabel = 12,       // only in windows, not in stored records: a column that shows only its caption
  ftByte = 13,        // only in windows, not in stored records: a byte that is 0 or 1
  ftSignPercent = 14, // m4val, shown as +5%
  ftThousands = 15,   // m4val, shown in thousands
  ftMillions = 16,    // m4val, shown in millions
  ftUpper = 17,       // text in capitals
  ftChar = 18,        // a single character, such as a check mark
  ftLong = 19,        // 32-bit number that cannot be empty
  ftDec1 = 20,        // m4val, 1 decimal
  ftDec0 = 21,        // m4val, no decimals
  ftShowUpper = 22,   // only in windows, not in stored records: text in capitals
  ftDec3 = 23,        // m4val, up to 3 decimals
  ftRaw32 = 24,       // 32 bits that are never shown
  ftPassword = 25,    // text, shown as stars
  ftLongDate = 26,    // only in windows, not in stored records: date with the month's name
  ftCode = 27,        // code of a record: capitals without blanks, commas or colons
  ftComputed = 28,    // only in windows, not in stored records: a text that the program works out
  ftDec23 = 29,       // m4val, 2 decimals; a third one is shown only when needed
  ftValue = 30,       // 16-bit code from a value list
  ftRows = 31,        // Handle of the record's rows
  ftHandle = 32,      // a block of memory outside the record (Handle), with data such as the totals of each month
  ftShowBlank = 33,   // only in windows, not in stored records: text in which "_" is shown as a blank
  ftNegated = 34,     // m4val, shown with the other sign
  ftDec4 = 35,        // m4val, up to 4 decimals
  ftDec5 = 36,        // m4val, up to 5 decimals
  ftPercent = 37,     // only in windows, not in stored records: a decimal number (m4val), shown as 5%
  ftSecondName = 38,  // a second name for the bytes of another field
  ftHandle2 = 39,     // Handle of data that need no conversion between machines
};

// ---- how a field is stored in a record --------------------------------------------------------------------------

// Stored as a length byte and characters.
constexpr bool IsTextType(FieldType type) {
  return type == ftText || type == ftUpper || type == ftPassword || type == ftCode;
}
// Stored as m4val.
constexpr bool IsAmountType(FieldType type) {
  switch (type) {
  case ftAmount:
  case ftDebit:
  case ftCredit:
  case ftSignPercent:
  case ftThousands:
  case ftMillions:
  case ftDec1:
  case ftDec0:
  case ftDec3:
  case ftDec23:
  case ftNegated:
  case ftDec4:
  case ftDec5: return true;
  default: return false;
  }
}
constexpr bool IsHandleType(FieldType type) { return type == ftRows || type == ftHandle || type == ftHandle2; }

// Number of bytes that a field takes in a record. `length` is used for texts only.
constexpr int FieldStorage(FieldType type, int length) {
  if (IsTextType(type)) return (length + 2) / 2 * 2;
  if (IsAmountType(type)) return 16;
  if (IsHandleType(type)) return 4;
  switch (type) {
  case ftNumber:
  case ftLong:
  case ftRaw32: return 4;
  case ftDate: return 6;
  case ftStamp: return 14;
  case ftInt:
  case ftInt2:
  case ftChar:
  case ftValue: return 2;
  default: return 0;
  }
}
// A field of this type begins at a multiple of 4 or 2 bytes.
constexpr int FieldAlignment(FieldType type) {
  return IsAmountType(type) || type == ftStamp || FieldStorage(type, 0) == 4 ? 4 : 2;
}
// Bytes of a value of this type; 0 for texts, Handles and types that are not stored.
int FieldTypeSize(FieldType type);

// Field2Str makes a text of a value, Str2Field reads a value from a text. `length` is FieldDesc::length: the number of
// characters of a text field, or the number of the value list of an ftValue.
str255 Field2StrEx(const void *value, FieldType type, int length);
str255 Field2Str(const void *value, FieldType type);
void Str2Field(void *field, FieldType type, int length, std::string_view text);
bool Str2FieldChanged(void *field, FieldType type, int length, std::string_view text);
void CopyField(void *field, const void *value, FieldType type, int length); // for a text, `value` is a str255
void ClearField(void *field, FieldType type, int length);
// Logs and shows the text, followed by the value when there is one.
void ShowValueMessage(std::string_view text, const void *value = nullptr, FieldType type = ftNone);
str255 Int2Str2(int number, bool padded);
