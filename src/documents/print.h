// PrintDocument() prints the document of one record (windows/needs.h). This header adds documents to it that have no
// form.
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
