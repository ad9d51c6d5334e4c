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

// Returns the next free number for a document of that day, or -1 if there is none. To choose a number series, pass any
// number in it as `within`. But a series that is set for the user comes first. Also returns -1 if the chosen series is
// not valid on that day, but several others are.
std::int32_t NextSerialNumber(Register number, const tLongDate &date, std::int32_t within = 0);
// Whether the number is in a series that is valid on that day. Without any series, every number is valid except -1.
bool IsNumberInSeries(Register number, std::int32_t serial, const tLongDate &date);

// ---- the check of a document ----------------------------------------------------------------------------------------
// These functions return 0, or -1 after they have shown a message.

// Gives the document the next free number for its date, even if it had a number.
int DrawNumber(Register number, void *document, std::int32_t within = 0);
// Gives a new document its number. A typed number must be free, and in a number series that is valid on the document's
// date. `taken` is the message for a number in use.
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
// The company or a user can choose a number series for new documents. Returns any number in it, or 0 if none was
// chosen.
std::int32_t PreferredSeriesNumber(Register number);
std::optional<NumberSeries> FindSeriesRange(Register number, std::int32_t serial); // the series that has this number
void AddNumberSeriesEntry(Register number, const NumberSeries &series);            // unless an equal one exists
// Returns -1 when all numbers of the range are used.
std::int32_t NextFreeNumberInRange(Register number, std::int32_t from, std::int32_t to, const tLongDate &date);
// The register to which number series of this `kind` belong. Only older text backups have these kinds. Returns 0 for an
// unknown `kind`.
Register SeriesKindRegister(int kind);

// The code for a new supplier: the last code plus 1, or empty if the last code is not a number.
Str<20> NextSupplierCode();
