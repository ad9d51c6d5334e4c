// Lock dates, fiscal years, and the months for which balances are stored.
#pragma once

#include "blocks/FiscalYearsBlock.h"
#include "core/date.h"
#include "definitions/descriptions.h"

#include <span>

// ---- lock dates -----------------------------------------------------------------------------------------------------
// The ledger has two lock dates, and invoices and payments (the sub-ledger) have two of their own:
// - up to the first date, records are locked
// - up to the second date, the user only gets a warning when he types the date
// Other registers are never locked.

bool IsDateLocked(const tLongDate &date, Register number);
bool IsDateBeforeSecondLock(const tLongDate &date, Register number);
// Whether ledger transactions of that day may still be changed. The company has to allow this in its settings.
bool IsDateOpenForChange(const tLongDate &date);
// Whether finished documents of that day may be deleted.
bool MayDeleteByDate(const tLongDate &date);

// ---- fiscal years ---------------------------------------------------------------------------------------------------
// SourceType of a ledger transaction says where it comes from. Up to LastFiscalYearHandle it is the number of a fiscal
// year: the transaction was typed in that year. Higher values are for transactions that were posted from documents.

constexpr std::int16_t NoFiscalYear = 1, LastFiscalYearHandle = 200;
std::int16_t FiscalYearHandle(const tLongDate &date); // NoFiscalYear when no year contains the day

bool IsFreeYearHandle(std::span<const FiscalYearsBlock> years, int handle);
// Gives a number (YearHandle) to each year that has none, in the order of their dates.
void GiveYearHandles(std::span<FiscalYearsBlock> years);

struct DateRange {
  tLongDate first, last;
};
DateRange GetFiscalYearDates(const tLongDate &date); // empty dates when no year contains the day

// ---- months ---------------------------------------------------------------------------------------------------------

std::int16_t MonthIndex(const tLongDate &date); // months since January 1980, which is 0; an empty date is 0, too
// The month in whose balance an amount of that day is counted. Days before 1980 are counted in 1980.
std::int16_t MonthOfFigures(tLongDate date);
