// Reads a line of a bank's file by its columns. Banks leave out blanks at the end or add some, so a text may be
// missing. If the line ends within an amount, cents() returns nothing.
#pragma once

#include "exchange/import/import.h"
#include "exchange/text/fixedwidth.h"

namespace bank {

class Line {
public:
  Line() : text_(importFile.restOfLine()) {}

  bool isBlank() const { return text_.find_first_not_of(" \t") == text_.npos; }
  // Whether the file breaks off in this line, before `length` characters.
  bool isCutBefore(std::size_t length) const { return !importFile.lineWasEnded() && text_.size() < length; }

  char at(std::size_t position) const { return position <= text_.size() ? text_[position - 1] : ' '; }
  std::string_view text(std::size_t position, std::size_t width) const {
    return ColumnText(text_, position, position + width - 1);
  }
  std::int32_t number(std::size_t position, std::size_t width, std::int32_t otherwise = 0) const {
    return ParseDigits(text(position, width)).value_or(otherwise);
  }
  tLongDate date(std::size_t position) const { return ParseYYMMDD(text(position, 6)); } // empty if it is no date
  std::optional<m4val> cents(std::size_t position, std::size_t width) const {
    return text_.size() < position + width - 1 ? std::nullopt : ParseCents(text(position, width));
  }

private:
  std::string_view text_;
};

} // namespace bank
