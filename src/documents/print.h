// Registers documents that are printed without a form, so that PrintDocument() can print them (windows/needs.h).
#pragma once

#include "definitions/record.h"

#include <span>

// A document without a form. It is printed as a report, and has the number of this report.
struct Listing {
  int report;
  Register record;
  void (*print)(const void *record);
};
void AddListings(std::span<const Listing> listings);
