// Marks a stored record when its document has been printed: sets a flag, or raises the number of reminders. No other
// field is stored, so changes that other users have made meanwhile are kept. A user who may print a document may also
// set its mark, even if he may not change the record.
#pragma once

#include "database/network/requests.h"

// What was printed, and in which state. An example: a draft invoice was printed, and has been approved since. Then the
// invoice is not marked as printed, as the approved version was not printed yet.
enum class PrintMark : std::int16_t {
  invoice,
  draftInvoice,
  deliveryNote,
  pickingList,
  order,
  purchaseOrder,
  supplierPayment,
  reminder,  // adds 1 to the number of reminders of an invoice
  statement, // for an overdue invoice in a customer statement: adds 1 to the number of its reminders
};

// Marks the record of the document that is being printed. On paper, this happens at once. If the documents are written
// to a file, it happens when the file is complete, at the end of the job.
void MarkWhenPrinted(PrintMark mark, std::int32_t serial);

std::span<const Request> MarkRequests();
