// One record on paper: PrintDocument, which stands in windows/needs.h.
#pragma once

#include "definitions/record.h"

#include <span>

// A kind of document that has no form: a report lays it out, and it has the number of that report.
struct Listing {
  int report;
  Register record;
  void (*print)(const void *record);
};
void AddListings(std::span<const Listing> listings);
