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

// Checks the dates of a file's documents. 02.01.26 can be read in any order, but in a wrong one it lies in another
// year.
class DaysOfDocuments {
public:
  void add(std::string_view text) { days_.emplace_back(text); }
  // Looks for a date that lies more than a year outside the fiscal years when it is read in the company's order.
  // Returns it if there is another order in which all dates lie inside the fiscal years, and none more than a year
  // ahead. Otherwise returns an empty text.
  std::string inOtherOrder() const;

private:
  std::vector<std::string> days_;
};
