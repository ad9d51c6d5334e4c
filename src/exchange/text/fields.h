// A field of a record as text files have it. Unlike what windows show, nothing of the value is lost: what was written
// comes back the same.
#pragma once

#include "core/date.h"
#include "definitions/descriptions.h"

str255 FieldToFile(const FieldDesc &field, const void *value);
void FieldFromFile(const FieldDesc &field, void *value, std::string_view text);

// Whether the field takes all that the text says. Reading never fails: of "1.234,5" it takes 1.234, of "two" nothing, and
// of a long name its beginning. ImportReader::unread remembers the first such field of a record.
bool TakesWholeText(const FieldDesc &field, std::string_view text);

// While it lives, dates and amounts are written so that everybody can read them: years in full, nothing grouped.
class FileFormats {
public:
  FileFormats() { renew(); }
  ~FileFormats() { formats = before_; }
  FileFormats(const FileFormats &) = delete;

  void renew() const { // reading the formats of the company puts those in force
    formats.dateSeparator = "-";
    formats.dayWidth = formats.monthWidth = formats.fourDigitYear = 1;
    formats.grouping = false;
  }

private:
  const FormatSettings before_ = formats;
};
