// What customers owe: now, or as it was at the end of an earlier day. Days are those on which documents were posted, so
// that the amounts agree with the ledger of that day. An empty day means now.
#pragma once

#include "database/records/records.h"
#include "ledger/money/settlement.h"
#include "registers/InvoiceVc.h"

#include <vector>

// An invoice that is not settled, or without one what was paid on account in a currency.
struct OpenItem {
  Record<InvoiceVc> invoice;
  tLongDate due;
  Str<5> currency;
  m4val amount; // in that currency; below zero when the customer has a credit
  m4val home;   // at the rate of its documents
};
// The invoices by their numbers, then the payments on account.
std::vector<OpenItem> OpenItemsOf(std::string_view customer, const tLongDate &day);
