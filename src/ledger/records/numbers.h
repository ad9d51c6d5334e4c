// Numbers of documents.
//
// The numbers of a register can be divided into series, such as one for each office or year: ranges in the settings,
// each with the days on which it is used. Without any series, numbers count from 1. The next number is the highest one
// in use plus 1, so the number of a deleted document is not used again, unless it was the highest. Ledger transactions
// count anew in each fiscal year.
//
// The check of a document begins with this call:
//
//   if (int error = CheckNumberAndDate(invoice, stored)) return error;
#pragma once

#include "blocks/InvoiceNrBlock.h"
#include "database/records/rules.h"
#include "messages/Common.h"

#include <vector>

// The next free number for a document of that day; -1 if there is none. If there are several number series, the series
// that the user prefers is used, else the one that contains `within`, else the one that the company prefers. If that
// series is not valid on the day, the only valid one is used; -1 if there are several.
std::int32_t NextSerialNumber(Register number, const tLongDate &date, std::int32_t within = 0);
// Whether the number is in a series that is valid on that day. Without any series, every number is valid except -1.
bool IsNumberInSeries(Register number, std::int32_t serial, const tLongDate &date);

// ---- the check of a document ----------------------------------------------------------------------------------------
// These functions return 0, or -1 after they have shown a message.

// Gives the document the next free number for its date, even if it had a number.
int DrawNumber(Register number, void *document, std::int32_t within = 0);
// Gives a new document its number. A number that was typed must be free and in a series of the day. `taken` is the
// message for a number that is not free.
int CheckNumber(Register number, void *document, const void *stored, int taken);
template <class T> int CheckNumber(T &document, const T *stored, int taken = msg::RecordExists) {
  return CheckNumber(T::number, &document, stored, taken);
}
// Checks that the document has a date, and that this day is not locked.
int CheckRecordDate(Register number, const void *document);
template <class T> int CheckRecordDate(const T &document) { return CheckRecordDate(T::number, &document); }

template <class T> int CheckNumberAndDate(T &document, const T *stored, int taken = msg::RecordExists) {
  if (const int error = CheckNumber(document, stored, taken)) return error;
  return CheckRecordDate(document);
}

// ---- number series --------------------------------------------------------------------------------------------------

using NumberSeries = InvoiceNrBlock; // the number series of all registers have the same fields

std::vector<NumberSeries> NumberSeriesOf(Register number);
std::int32_t PreferredSeriesNumber(Register number); // a number in the preferred series; 0 for none
std::optional<NumberSeries> FindSeriesRange(Register number, std::int32_t serial); // the series that has this number
void AddNumberSeriesEntry(Register number, const NumberSeries &series);            // unless an equal one exists
// Returns -1 when all numbers of the range are used.
std::int32_t NextFreeNumberInRange(Register number, std::int32_t from, std::int32_t to, const tLongDate &date);
Register SeriesKindRegister(int kind); // `kind` is how older text backups number the series; 0 if unknown

// The code for a new supplier: the last code, counted up if it is a number. Empty if it is not a number.
Str<20> NextSupplierCode();
