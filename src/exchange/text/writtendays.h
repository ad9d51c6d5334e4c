// Reads dates in files that do not say in which order they write day, month and year.
#pragma once

#include "core/date.h"

#include <optional>
#include <string>
#include <vector>

// Reads a date in the company's order of day, month and year. If it begins with a year of four digits, the order is
// year, month, day. Returns nothing if there is no such date.
std::optional<tLongDate> ReadWrittenDay(std::string_view text);

// Reads a date from a bank's file, in which the year or the day comes first, whatever the company's own order is. If
// both are possible, it takes the date nearer to today.
std::optional<tLongDate> ReadDayOfBank(std::string_view text);

// Whether the text is no date in the company's order of day, month and year, but is one in another order: 31.12.2025,
// if the company writes the month first. Then the other dates of the file may be misread.
bool IsInOtherOrder(std::string_view text);

// Collects the dates of a file, to find out whether it writes day, month and year in another order than the company.
class DaysOfDocuments {
public:
  void add(std::string_view text) { days_.emplace_back(text); }
  // Returns a date which shows that the file writes day, month and year in another order than the company. Returns an
  // empty text if the order is the same.
  std::string inOtherOrder() const;

private:
  std::vector<std::string> days_;
};
