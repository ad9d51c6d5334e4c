// What printing leaves on a record: a flag, or one more reminder. The mark is set on the record as it is stored at that
// moment and changes nothing else, so what others have stored while the printer worked is kept. Whoever may print may
// also leave the mark, from a client too.
#pragma once

#include "database/network/requests.h"

enum class PrintMark : std::int16_t {
  invoice,
  draftInvoice, // these two and the next two count only while the record is still what the paper shows
  deliveryNote,
  pickingList,
  order,
  purchaseOrder,
  supplierPayment,
  reminder,  // on an invoice
  statement, // the same, by a customer statement
};

// As soon as the document that has just been printed is safely out: a file only is at the end of its batch.
void MarkWhenPrinted(PrintMark mark, std::int32_t serial);

std::span<const Request> MarkRequests();
