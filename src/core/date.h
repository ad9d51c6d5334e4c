// Dates, months and the format in which people write them.
#pragma once

#include "core/text.h"

#include <compare>
#include <cstdint>

struct tLongDate {
  std::int16_t day = 0, month = 0, year = 0; // `year` has four digits; 0: the date is empty

  bool empty() const { return year == 0; }
  friend bool operator==(const tLongDate &a, const tLongDate &b) { return (a <=> b) == 0; }
  friend std::weak_ordering operator<=>(const tLongDate &a, const tLongDate &b); // the empty date comes first
};

// Year, month, day, hour, minute and second; the seventh number is not used.
struct TimeStamp {
  std::int16_t parts[7] = {};
};

// How numbers and dates are written and read: settings of the open company.
struct FormatSettings {
  Str<1> dateSeparator, decimalSeparator = ".", thousandsSeparator = " ";
  std::int16_t dateOrder = 0; // 0 month day year, 1 day month year, 2 year month day, 3 MYD, 4 DYM, 5 YDM
  std::int16_t fourDigitYear = 0, dayWidth = 0, monthWidth = 0; // 1: writes 2026 and 05; 0: 26 and 5
  bool grouping = false;                                        // amounts with thousands separators
};
extern FormatSettings formats;

extern tLongDate CurrentDate;      // today's date, as of the last call of Today()
extern tLongDate DefaultEntryDate; // a typed date without a month or year gets them from here

void M4SetToday();
tLongDate Today(); // also updates CurrentDate
struct TimeOfDay {
  std::int16_t hour, minute;
};
TimeOfDay M4GetTime();
str255 DateTimeText();               // date and time now, in the formats of the company
str255 DateTimeStamp(bool withTime); // 05-MAR-97, or 05 MAR 97 14:30:00

str255 DateToText(const tLongDate &date);
str255 DateToLongText(const tLongDate &date); // such as 5 March 2005
tLongDate TextToDate(std::string_view text);  // always a valid date; missing parts come from DefaultEntryDate

int DateCompare(const tLongDate &a, const tLongDate &b);
bool DateInRange(const tLongDate &date, const tLongDate &from, const tLongDate &to); // empty from or to: no limit
tLongDate DateAddDays(const tLongDate &date, int days);
// Adds to the month and keeps the day, without checking that this date exists: 31 January and one month give 31
// February.
tLongDate DateAddMonths(const tLongDate &date, int months);
tLongDate DateAddYears(const tLongDate &date, int years);
std::int32_t DateDiffDays(const tLongDate &a, const tLongDate &b); // a - b; 0 when one of them is empty
std::int32_t DateToDayNumber(const tLongDate &date);               // days since 31 December 1979: 1 January 1980 is 1
tLongDate DayNumberToDate(std::int64_t number);                    // limited to the year 9999
bool IsLeapYear(int year);
int DaysInMonth(int year, int month);
int DaysBeforeMonth(int year, int month);
int YearOfTwoDigits(int year); // 64 to 99 are 1964 to 1999, 0 to 63 are 2000 to 2063

void InitDefaultFormats();
