// The mark that a record gets when it has been printed: a flag is set, or a reminder is counted. Only the mark is
// changed in the stored record, so that changes which other users have stored meanwhile are kept. A user who may print
// a document may also set its mark, even if he may not change the record.
#pragma once

#include "database/network/requests.h"

// The first four and supplierPayment are only set if the record is still a draft, or still approved, as it was when it
// was printed.
enum class PrintMark : std::int16_t {
  invoice,
  draftInvoice,
  deliveryNote,
  pickingList,
  order,
  purchaseOrder,
  supplierPayment,
  reminder,  // counts a reminder on an invoice
  statement, // counts a reminder for a customer statement
};

// Sets the mark when the document that was just printed is complete: on paper at once, in a file at the end of the
// batch.
void MarkWhenPrinted(PrintMark mark, std::int32_t serial);

std::span<const Request> MarkRequests();
