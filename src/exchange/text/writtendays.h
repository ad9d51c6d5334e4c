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

// Whether the text is a date only if its parts are in another order than the company's. Then the whole file may be
// written in that order, also the dates that can be read either way.
bool IsInOtherOrder(std::string_view text);

// Finds out whether a file writes day, month and year in another order than the company. A date such as 02.01.26 can be
// read in any order. But if it is read as 2002, it lies outside the company's fiscal years.
class DaysOfDocuments {
public:
  void add(std::string_view text) { days_.emplace_back(text); }
  // Returns an empty text if the file has the company's order. Otherwise returns a date that shows the other order.
  std::string inOtherOrder() const;

private:
  std::vector<std::string> days_;
};
