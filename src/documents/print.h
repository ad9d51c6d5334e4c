// Tables for PrintDocument(), which prints the document of one record (windows/needs.h).
#pragma once

#include "definitions/record.h"

#include <span>

// A kind of document that has no form. It is printed by a report, and its number is that of the report.
struct Listing {
  int report;
  Register record;
  void (*print)(const void *record);
};
void AddListings(std::span<const Listing> listings);
