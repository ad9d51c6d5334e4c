// What customers owe now, or owed at the end of an earlier day. A document is included from the date on which it was
// posted, so that the amounts agree with the ledger of that day. An empty day means now.
#pragma once

#include "database/records/records.h"
#include "ledger/money/settlement.h"
#include "registers/InvoiceVc.h"

#include <vector>

// An invoice that is not fully paid. If `invoice` is empty: what the customer has paid on account in one currency.
struct OpenItem {
  Record<InvoiceVc> invoice;
  tLongDate due;
  Str<5> currency;
  m4val amount; // in `currency`; below zero when the customer has a credit
  m4val home;   // in home currency, at the exchange rate of the document
};
// Returns the invoices, sorted by number, then the payments on account.
std::vector<OpenItem> OpenItemsOf(std::string_view customer, const tLongDate &day);
