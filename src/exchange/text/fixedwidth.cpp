/*
 * Builds lines of fixed columns and takes values out of such lines again. The calls on a FixedLine
 * append to one text, so their order is the order of the columns, and nothing reaches the file
 * before `write`. For reading, ColumnText cuts out a column, and the Parse functions convert
 * digits only.
 */
#include "exchange/text/fixedwidth.h"

#include "core/trimmed.h"
#include "output/textfile.h"
#include "output/writer.h"

#include <charconv>

namespace {

std::string Digits(int number, std::size_t width) { return PStrPadLeft(IntToText(number), '0', width).str(); }

bool IsDigits(std::string_view text) { return !text.empty() && text.find_first_not_of("0123456789") == text.npos; }

} // namespace

// The value is cut before it is padded, so the column keeps its full width.
FixedLine &FixedLine::left(const FieldValue &value, int width, char fill) {
  return text(RepFormatFixedField(CutAtControlChar(value.shown()), width, fill, 0));
}
FixedLine &FixedLine::right(const FieldValue &value, int width, char fill) {
  return text(RepFormatFixedField(CutAtControlChar(value.shown()), width, fill, 1));
}
FixedLine &FixedLine::cents(const m4val &amount, int width) { return zeros(AmountToCentsText(amount), width); }

FixedLine &FixedLine::text(std::string_view text) {
  text_ += text;
  return *this;
}

// Keeps the text: a second call writes the same line again.
void FixedLine::write() const {
  RepFileField(text_);
  RepEndFileLine();
}

str255 DateToYYYYMMDD(const tLongDate &date) {
  return date.empty() ? "00000000" : Digits(date.year, 4) + Digits(date.month, 2) + Digits(date.day, 2);
}
str255 DateToYYMMDD(const tLongDate &date) { return DateToYYYYMMDD(date).view().substr(2); }
str255 DateToDDMMYYYY(const tLongDate &date) {
  return date.empty() ? "00000000" : Digits(date.day, 2) + Digits(date.month, 2) + Digits(date.year, 4);
}

str255 AmountToCentsText(const m4val &amount) {
  if (amount.isZero()) return "0";
  const str255 digits = PStrDigitsOnly(M4ValToText(M4ValTimes100(amount), 0));
  // Only digits were kept, so the minus is put back, but not before a 0.
  return amount.isNegative() && digits != "0" ? "-" + digits.str() : digits.str();
}

// ---- reading ----------------------------------------------------------------------------------------------------------

std::string_view ColumnText(std::string_view line, std::size_t first, std::size_t last) {
  // `first` has to be at least 1. `min` keeps `substr` from throwing if the line ends before the
  // column.
  return Trimmed(line.substr(std::min(first - 1, line.size()), last - first + 1));
}

std::optional<std::int32_t> ParseDigits(std::string_view text) {
  std::int32_t number = 0;
  // from_chars reports an overflow: 9999999999 gives nothing.
  if (!IsDigits(text) || std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc()) return {};
  return number;
}

std::optional<m4val> ParseCents(std::string_view text) {
  if (!IsDigits(text)) return {};
  return M4ValDiv100(m4val(text));
}

tLongDate ParseYYYYMMDD(std::string_view text) {
  const int number = text.size() == 8 ? ParseDigits(text).value_or(0) : 0;
  const int year = number / 10000, month = number / 100 % 100, day = number % 100;
  // 20240230 gives 2024, 2 and 30 and is rejected. A text of another length arrives as 0 and fails
  // on the year.
  if (year < 1900 || month < 1 || month > 12 || day < 1 || day > DaysInMonth(year, month)) return {};
  return {static_cast<std::int16_t>(day), static_cast<std::int16_t>(month), static_cast<std::int16_t>(year)};
}

// Compared as text: 631231 is in 2063, 640101 in 1964.
tLongDate ParseYYMMDD(std::string_view text) { return ParseYYYYMMDD((text < "64" ? "20" : "19") + std::string(text)); }
