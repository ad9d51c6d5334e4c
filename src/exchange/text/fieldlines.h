// Writes text files for other programs, line by line. Numbers and dates have the company's own formats.
#pragma once

#include "output/writer.h"

#include <initializer_list>

inline void WriteFields(std::initializer_list<FieldValue> values) {
  for (const FieldValue &value : values) RepFieldValue(value);
}
// Writes the last fields of a line, or all of them, and ends the line.
inline void WriteLine(std::initializer_list<FieldValue> values) {
  WriteFields(values);
  RepLineFeedOne();
}

// Shows in the status window how far the export has come.
inline void ShowExported(const FieldValue &key) { RepStatusText(key.shown(), 2); }
