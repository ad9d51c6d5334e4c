/*
 * Converts between the clock, typed text, day numbers and tLongDate, and writes dates in the style
 * that `formats` sets. The order of the parts in `formats` governs both directions, so DateToText
 * and TextToDate agree on which number is the day. Today() moves CurrentDate along with the clock,
 * and TextToDate fills in what the user left out from DefaultEntryDate, so InitDefaultFormats has
 * to run before dates are typed. Arithmetic in days goes through a day number and gives real
 * dates, while adding months or years changes the fields directly and can leave a day that the
 * month lacks.
 */
#include "core/date.h"

#include "core/m4val.h"
#include "core/needs.h"
#include "core/services.h"

#include <charconv>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <optional>
#include <tuple>
#include <utility>

FormatSettings formats;
tLongDate CurrentDate, DefaultEntryDate;

// ---- the clock -------------------------------------------------------------------------------------------------

static std::tm Now() {
  // The desktop's clock takes precedence; the system's local time serves only while there is no
  // desktop.
  if (desktop) return desktop->machine.now();
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  return local;
}

// std::tm counts months from 0 and years from 1900: March 2026 arrives as 2 and 126 and becomes 3
// and 2026.
static tLongDate DateOfClock() {
  const std::tm now = Now();
  return {static_cast<std::int16_t>(now.tm_mday), static_cast<std::int16_t>(now.tm_mon + 1),
          static_cast<std::int16_t>(now.tm_year + 1900)};
}

// Sets CurrentDate. If a new day has begun since the last call, sets DefaultEntryDate to it, too: the program may stay
// open overnight.
tLongDate Today() {
  // The exchange stores the new day and hands back the old one, which the next line needs for its
  // comparison.
  const tLongDate before = std::exchange(CurrentDate, DateOfClock());
  // On the first call the old day is empty and DefaultEntryDate stays as it is. Later, a change of
  // day replaces it even if it had been set to some other date.
  if (!before.empty() && before != CurrentDate) DefaultEntryDate = CurrentDate;
  return CurrentDate;
}
void M4SetToday() { Today(); }

TimeOfDay M4GetTime() {
  const std::tm now = Now();
  return {static_cast<std::int16_t>(now.tm_hour), static_cast<std::int16_t>(now.tm_min)};
}

// Pads but never shortens: 5 gives 05, 126 stays 126. Years therefore have to be reduced to two
// digits before the call.
static std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

// Takes the day from DateOfClock, not from Today, so that writing the time does not move
// CurrentDate or DefaultEntryDate.
str255 DateTimeText() {
  const TimeOfDay time = M4GetTime();
  str255 text = DateToText(DateOfClock());
  text += " " + TwoDigits(time.hour) + ":" + TwoDigits(time.minute);
  return text;
}

// Banks expect the English names of the months, whatever the language of the program.
str255 DateTimeStamp(bool withTime) {
  static constexpr const char *months[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                           "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
  const std::tm now = Now();
  // tm_mon starts at 0 and fits the table as it is. tm_year is 126 in 2026, and the remainder
  // leaves 26.
  const std::string day = TwoDigits(now.tm_mday), month = months[now.tm_mon], year = TwoDigits(now.tm_year % 100);
  if (!withTime) return day + "-" + month + "-" + year;
  return day + " " + month + " " + year + " " + TwoDigits(now.tm_hour) + ":" + TwoDigits(now.tm_min) + ":" +
         TwoDigits(now.tm_sec);
}

// ---- the order of the parts ----------------------------------------------------------------------------------------

namespace {

// The values also serve as indexes: ReadInFull stores each number at the place of its part.
enum Part { Day, Month, Year };

// Indexed by FormatSettings::dateOrder.
constexpr Part partOrders[][3] = {{Month, Day, Year}, {Day, Month, Year}, {Year, Month, Day},
                                  {Month, Year, Day}, {Day, Year, Month}, {Year, Day, Month}};

// Returns the row as an array of three, so that loops and ReadInFull know its length. A dateOrder
// outside 0 to 5 counts as 5: year, day, month.
const Part (&PartsInOrder())[3] {
  return partOrders[formats.dateOrder >= 0 && formats.dateOrder <= 5 ? formats.dateOrder : 5];
}

} // namespace

str255 DateToText(const tLongDate &date) {
  if (date.empty()) return {};
  // 32 characters are enough for three 16-bit numbers with a leading zero each and two separators.
  char text[32], *end = text;
  const auto add = [&](int number, bool wide) {
    if (wide && number < 10) *end++ = '0';
    end = std::to_chars(end, std::end(text), number).ptr;
  };
  for (const Part part : PartsInOrder()) {
    // The first part gets no separator. If the setting is empty, the parts join: year first and
    // with full widths, 5 March 2026 becomes 20260305, which ReadInFull can read again.
    if (end != text && !formats.dateSeparator.empty()) *end++ = formats.dateSeparator[0];
    if (part == Day) add(date.day, formats.dayWidth);
    if (part == Month) add(date.month, formats.monthWidth);
    // A year of two digits is padded whatever the widths of day and month: 2005 gives 05.
    if (part == Year) add(formats.fourDigitYear ? date.year : date.year % 100, true);
  }
  return std::string_view(text, end);
}

str255 DateToLongText(const tLongDate &date) {
  if (date.empty()) return {};
  str255 text = formats.dayWidth ? TwoDigits(date.day) : std::to_string(date.day);
  // The names of the months are the texts 2781 to 2792. If the language has none, the number of
  // the month stands in for it.
  str255 month = GetLangText(2780 + date.month);
  if (month.empty()) month = formats.monthWidth ? TwoDigits(date.month) : std::to_string(date.month);
  text += ' ';
  text += month;
  text += " " + std::to_string(date.year);
  return text;
}

// ---- reading --------------------------------------------------------------------------------------------------------

namespace {

// The runs point into the text that was searched and are valid only as long as it is.
struct DigitRuns {
  std::string_view runs[3];
  int count = 0;
};

// Finds the first three numbers: day, month and year. Ignores what follows, such as the time of day.
DigitRuns RunsOfDigits(std::string_view text) {
  static constexpr std::string_view digits = "0123456789";
  DigitRuns found;
  while (found.count < 3) {
    // Without another digit the search gives npos. Limiting it to the size removes the whole rest,
    // and the loop ends at the empty text.
    text.remove_prefix(std::min(text.find_first_of(digits), text.size()));
    if (text.empty()) break;
    const std::size_t size = std::min(text.find_first_not_of(digits), text.size());
    found.runs[found.count++] = text.substr(0, size);
    text.remove_prefix(size);
  }
  return found;
}

// Reads a date that has its numbers in the given order and a year of four digits, such as 5.3.2026. Returns nothing if
// the numbers do not fit the order, or if there is no such day or month.
std::optional<tLongDate> ReadInFull(const DigitRuns &found, const Part (&order)[3]) {
  // Eight digits without separators are cut up by the order: year first, 20260305 gives 2026, 03
  // and 05.
  const bool together = found.count == 1 && found.runs[0].size() == 8;
  if (!together && found.count != 3) return {};
  std::string_view rest = found.runs[0];
  int numbers[3] = {};
  for (int i = 0; i < 3; i++) {
    const std::size_t size = order[i] == Year ? 4 : 2;
    const std::string_view run = together ? rest.substr(0, size) : found.runs[i];
    // Day and month may have one or two digits, but the year needs exactly four. That is why
    // 5.3.26 is refused here and left to ReadDateNumbers.
    if (run.size() > size || (order[i] == Year && run.size() < size)) return {};
    std::from_chars(run.data(), run.data() + run.size(), numbers[order[i]]);
    if (together) rest.remove_prefix(size);
  }
  const auto [day, month, written] = std::tuple(numbers[Day], numbers[Month], numbers[Year]);
  const int year = written > 0 && written < 100 ? YearOfTwoDigits(written) : written; // reads 0026 as 2026
  // The higher limit for joined digits rejects a wrong cut: 10122005 read as year, day, month
  // would be 20 May 1012. DateWithFullYear then goes on to other orders and finds 10 December
  // 2005.
  if (day < 1 || day > 31 || month < 1 || month > 12 || year < (together ? 1900 : 1)) return {};
  // A day past the end of the month is moved back to its last day: 31.2.2026 gives 28 February.
  return tLongDate{static_cast<std::int16_t>(std::min(day, DaysInMonth(year, month))), static_cast<std::int16_t>(month),
                   static_cast<std::int16_t>(year)};
}

// Reads a date that has a year of four digits, in any order: 5.3.2026 or 2026-03-05. The company's date order only
// decides which of the other two numbers is the day.
std::optional<tLongDate> DateWithFullYear(std::string_view text) {
  const DigitRuns found = RunsOfDigits(text);
  // The company's order has to come first, because 5.3.2026 fits both day first and month first.
  // Later attempts count only when the earlier ones found no date.
  if (const auto date = ReadInFull(found, PartsInOrder())) return date;
  if (const auto date = ReadInFull(found, partOrders[2])) return date;
  // Orders 2 and 3 put the month before the day. Order 0 does so too, but has been tried above.
  // The last attempt swaps the two: with order 2, 25.3.2026 has no month 25 and is read as 25
  // March.
  const bool monthFirst = formats.dateOrder == 2 || formats.dateOrder == 3;
  const auto date = ReadInFull(found, partOrders[monthFirst ? 0 : 1]);
  return date ? date : ReadInFull(found, partOrders[monthFirst ? 1 : 0]);
}

} // namespace

// Reads up to four numbers of one or two digits. Longer ones are split: 1.2.2005 gives 1, 2, 20 and 5.
static int ReadDateNumbers(std::string_view text, int (&numbers)[4]) {
  int count = 0;
  bool open = false; // the last number may get a second digit
  for (const char character : text) {
    const bool digit = IsDigit(character);
    if (digit && open) {
      numbers[count - 1] = numbers[count - 1] * 10 + (character - '0');
      open = false;
    } else if (digit) {
      if (count == 4) break;
      numbers[count++] = character - '0';
      open = true;
    } else {
      open = false;
    }
  }
  return count;
}

tLongDate TextToDate(std::string_view text) {
  if (const auto date = DateWithFullYear(text)) return *date;
  int numbers[4];
  const int count = ReadDateNumbers(text, numbers);
  // Text without a digit stands for the default date itself.
  if (count == 0) return DefaultEntryDate;

  int day = DefaultEntryDate.day, month = DefaultEntryDate.month;
  int year = DefaultEntryDate.year % 100, century = DefaultEntryDate.year / 100;
  // `next` advances only when a part takes its number. A single number is therefore the day in
  // every order, and two are day and month in the company's order. Four begin the year with its
  // century: 20 26 03 05, year first, is 5 March 2026.
  const int *next = numbers;
  for (const Part part : PartsInOrder()) {
    if (part == Day) day = *next++;
    if (part == Month && count >= 2) month = *next++;
    if (part == Year && count == 4) century = *next++;
    if (part == Year && count >= 3) year = *next++;
  }

  // The user may type a year without its century: 5.3.26 is in 2026, but 5.3.64 is in 1964.
  if (count == 3) century = 20;
  // Years from 64 belong to the 1900s even if another century was typed. For the others, a typed
  // century is limited to 19 or 20.
  century = year >= 64 ? 19 : std::clamp(century, 19, 20);
  // Without a typed year, a default from 1900 on is kept whole, so 2070 does not turn into 1970.
  // With an empty default, 5.3 gives 5 March 1900.
  year = count < 3 && DefaultEntryDate.year >= 1900 ? DefaultEntryDate.year : century * 100 + year;
  month = std::clamp(month, 1, 12);
  // The month has to be limited first: DaysInMonth gives 0 for a month that does not exist, and
  // std::clamp needs an upper limit no lower than the 1.
  day = std::clamp(day, 1, DaysInMonth(year, month));
  return {static_cast<std::int16_t>(day), static_cast<std::int16_t>(month), static_cast<std::int16_t>(year)};
}

// ---- comparing ------------------------------------------------------------------------------------------------------

std::weak_ordering operator<=>(const tLongDate &a, const tLongDate &b) {
  // If the years are equal and `a` is empty, so is `b`. They then count as equal, whatever their
  // days and months hold.
  if (a.year != b.year || a.empty()) return a.year <=> b.year;
  return a.month != b.month ? a.month <=> b.month : a.day <=> b.day;
}

int DateCompare(const tLongDate &a, const tLongDate &b) { return a < b ? -1 : a > b; }

// An empty date lies before any limit with a positive year: it fails when `from` is set, but
// passes when only `to` is.
bool DateInRange(const tLongDate &date, const tLongDate &from, const tLongDate &to) {
  return (from.empty() || date >= from) && (to.empty() || date <= to);
}

// ---- the calendar ---------------------------------------------------------------------------------------------------

bool IsLeapYear(int year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

// Month 13 gives the length of the whole year, which DaysInMonth needs for December. The leap day
// counts from March on: 60 days precede March 2024.
int DaysBeforeMonth(int year, int month) {
  static constexpr int days[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};
  return month < 1 || month > 13 ? 0 : days[month - 1] + (month > 2 && IsLeapYear(year));
}

int YearOfTwoDigits(int year) { return year + (year >= 64 ? 1900 : 2000); }
int DaysInMonth(int year, int month) {
  return month < 1 || month > 12 ? 0 : DaysBeforeMonth(year, month + 1) - DaysBeforeMonth(year, month);
}

static constexpr std::chrono::sys_days dayZero = std::chrono::December / 31 / 1979;

// Adds the day to 1 January instead of building a calendar date, so a day that does not exist runs
// on into the next month: 31 February 2026 has the number of 3 March. An empty date is not
// recognised; DateAddDays and DateDiffDays test for it first.
std::int32_t DateToDayNumber(const tLongDate &date) {
  const std::chrono::sys_days newYear = std::chrono::year(date.year) / 1 / 1;
  return (newYear - dayZero).count() + DaysBeforeMonth(date.year, date.month) + date.day - 1;
}

tLongDate DayNumberToDate(std::int64_t number) {
  static constexpr std::chrono::sys_days first = std::chrono::January / 1 / 1, last = std::chrono::December / 31 / 9999;
  // Limits the number before it becomes a date. The lower end is 1 January of the year 1, so the
  // result is never the empty date.
  const auto days = std::clamp<std::int64_t>(number, (first - dayZero).count(), (last - dayZero).count());
  const std::chrono::year_month_day date = dayZero + std::chrono::days(days);
  return {static_cast<std::int16_t>(unsigned(date.day())), static_cast<std::int16_t>(unsigned(date.month())),
          static_cast<std::int16_t>(int(date.year()))};
}

// The sum is made in 64 bits, so that a large `days` reaches the limits of DayNumberToDate instead
// of overflowing.
tLongDate DateAddDays(const tLongDate &date, int days) {
  return date.empty() ? tLongDate() : DayNumberToDate(std::int64_t(DateToDayNumber(date)) + days);
}

std::int32_t DateDiffDays(const tLongDate &a, const tLongDate &b) {
  return a.empty() || b.empty() ? 0 : DateToDayNumber(a) - DateToDayNumber(b);
}

tLongDate DateAddMonths(const tLongDate &date, int months) {
  if (date.empty()) return date;
  // Counts months from the year 0, with January as 0. One month before January 2026 is 24311: the
  // remainder 11 is December, and 24300 / 12 gives 2025. Adding 12 keeps the remainder from being
  // negative.
  const int total = date.year * 12 + date.month - 1 + months, month = (total % 12 + 12) % 12;
  return {date.day, static_cast<std::int16_t>(month + 1), static_cast<std::int16_t>((total - month) / 12)};
}

// Day and month stay unchecked: 29 February 2024 and one year give 29 February 2025, which
// DateToDayNumber counts as 1 March.
tLongDate DateAddYears(const tLongDate &date, int years) {
  return date.empty() ? date : tLongDate{date.day, date.month, static_cast<std::int16_t>(date.year + years)};
}

// ---- format settings ------------------------------------------------------------------------------------------------

void InitDefaultFormats() {
  formats.decimalSeparator = ".";
  formats.thousandsSeparator = " ";
  // Has to come before the copy below, which takes the new CurrentDate.
  M4SetToday();
  DefaultEntryDate = CurrentDate;
}
