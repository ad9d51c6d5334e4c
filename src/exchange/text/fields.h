// Converts a field of a record to its text in a text file, and back. The texts in windows may be shorter: here, no
// decimal and no character is lost.
#pragma once

#include "core/date.h"
#include "definitions/descriptions.h"

str255 FieldToFile(const FieldDesc &field, const void *value);
void FieldFromFile(const FieldDesc &field, void *value, std::string_view text);

// False if the field would lose some of the text, such as the end of a long name.
bool TakesWholeText(const FieldDesc &field, std::string_view text);

// While an object of this class exists, dates and amounts are written so that other programs can read them: years have
// four digits, and thousands are not separated.
class FileFormats {
public:
  FileFormats() { renew(); }
  ~FileFormats() { formats = before_; }
  FileFormats(const FileFormats &) = delete;

  void renew() const { // has to be called again if the company's settings were read meanwhile: they change `formats`
    formats.dateSeparator = "-";
    formats.dayWidth = formats.monthWidth = formats.fourDigitYear = 1;
    formats.grouping = false;
  }

private:
  const FormatSettings before_ = formats;
};
