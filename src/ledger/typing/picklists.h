// Lists of lines from which a field takes a code: number series, contacts, serial numbers, and what the settings hold.
#pragma once

#include "core/date.h"
#include "core/text.h"
#include "definitions/descriptions.h"

#include <vector>

// By the numbers that requests have for them.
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

// What a list is about, where its kind asks for that.
struct PickFilter {
  Register number = 0; // number series: of this register, on this day
  tLongDate date = {};
  Str<20> code = {};     // contacts: the customer; serial numbers: the item
  Str<10> location = {}; // at which they are wanted. Those of other locations are listed too
};

// A line begins with its code, filled up with blanks to a width that the kind has. Other kinds have no lines.
std::vector<str255> PickList(PickKind kind, const PickFilter &filter);
constexpr std::size_t ContactWidth = 60, SerialNumberWidth = 31;
