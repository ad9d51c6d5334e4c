// Lists from which the user picks a code for a field: number series, contacts, serial numbers, and codes in the
// settings.
#pragma once

#include "core/date.h"
#include "core/text.h"
#include "definitions/descriptions.h"

#include <vector>

// Requests to the server use these numbers.
enum class PickKind : std::int16_t {
  numberSeries = 0,
  paymentModes = 1,
  currencies = 4,
  languages = 5,
  printers = 7,
  periods = 8,
  supplierPaymentModes = 10,
  assetClasses = 12,
  sessions = 13,
  vatCodes = 14,
  contacts = 15,
  quotationClasses = 16,
  contractClasses = 17,
  serialNumbers = 18,
  projectClasses = 19,
};

// Which lines of a list are wanted. Each kind of list uses only some of these fields.
struct PickFilter {
  Register number = 0;   // for number series: lists those of this register
  tLongDate date = {};   // for number series: lists those that are valid on this day
  Str<20> code = {};     // for contacts: the code of their customer; for serial numbers: the code of their item
  Str<10> location = {}; // sent to the server, but ignored there
};

// Each line begins with the code, filled up with blanks to the width for its kind. An unknown kind has no lines.
std::vector<str255> PickList(PickKind kind, const PickFilter &filter);
constexpr std::size_t ContactWidth = 60, SerialNumberWidth = 31;
