// Documents that are printed as a report, such as vouchers. All others have a form, which users can design.
#pragma once

#include "definitions/record.h"

#include <span>

// A document that is printed as a report, such as a voucher.
struct Listing {
  int report; // the report and the document type share this number
  Register record;
  void (*print)(const void *record);
};
void AddListings(std::span<const Listing> listings);
