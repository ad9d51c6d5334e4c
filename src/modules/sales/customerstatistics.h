// Statistics of customers, by month.
#pragma once

#include "core/date.h"
#include "core/m4val.h"

#include <string_view>

// What one document adds. Blank or zero adds nothing.
struct CustomerFigures {
  m4val sales = m4val::blank();       // without VAT, in home currency
  m4val invoiced = m4val::blank();    // with VAT, in the currency of the document
  m4val paid = m4val::blank();        // the same
  m4val margin = m4val::blank();      // in home currency
  m4val receivables = m4val::blank(); // what the customer owes more, in home currency
};

// In the month of the date; nothing without a date. Sales and margin belong to the customer who ordered, the rest to the
// one who pays; an empty `orderedBy` is the same customer.
void AddCustomerStatistics(std::string_view customer, const tLongDate &date, const CustomerFigures &figures,
                           std::string_view orderedBy = {});
