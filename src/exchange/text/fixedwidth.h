// Lines whose values stand in fixed columns, as banks and older programs have them.
//
//   FixedLine().left("TKA", 3).zeros(number, 6).blanks(4).cents(amount, 12).write();
//
// A value that is too long is cut off at its end.
#pragma once

#include "output/value.h"

#include <optional>
#include <string>

class FixedLine {
public:
  FixedLine &left(const FieldValue &value, int width, char fill = ' ');
  FixedLine &right(const FieldValue &value, int width, char fill = ' ');
  FixedLine &zeros(const FieldValue &value, int width) { return right(value, width, '0'); }
  FixedLine &cents(const m4val &amount, int width);
  FixedLine &text(std::string_view text); // neither padded nor cut off
  FixedLine &zeros(int width) { return left("", width, '0'); }
  FixedLine &blanks(int width) { return left("", width); }

  void write() const; // writes the line and its line end

private:
  std::string text_;
};

// For an empty date, these functions return zeros.
str255 DateToYYMMDD(const tLongDate &date);
str255 DateToYYYYMMDD(const tLongDate &date);
str255 DateToDDMMYYYY(const tLongDate &date);
str255 AmountToCentsText(const m4val &amount); // -12.34 gives -1234, blank gives 0

// ---- reading ----------------------------------------------------------------------------------------------------------
// For a text that is no valid number or date, these functions return nothing or an empty date.

// The text in the columns `first` to `last`, without the blanks around it. Columns count from 1, as in the descriptions
// of such files.
std::string_view ColumnText(std::string_view line, std::size_t first, std::size_t last);
std::optional<std::int32_t> ParseDigits(std::string_view text);
std::optional<m4val> ParseCents(std::string_view text);
tLongDate ParseYYYYMMDD(std::string_view text);
tLongDate ParseYYMMDD(std::string_view text); // years below 64 are 20YY
