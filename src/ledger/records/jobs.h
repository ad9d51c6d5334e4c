// How a job stores the documents that it makes, such as the invoices of contracts or a proposal of payments.
//
// Nothing must be invoiced or paid twice. So a job first builds a document in memory, and then stores it together with
// marks on its sources, such as the work that it invoices. If the job is broken off or runs out of numbers, the user
// can start it again: it then makes the documents that are missing.
//
//   auto invoice = NewRecord<InvoiceVc>();
//   ...
//   const auto mark = [&] {
//     work->InvNr = invoice->SerNr;
//     StoreRecord(work);
//   };
//   if (!StoreJobDocument(invoice, mark)) return;
//
// At the end, a message shows how many documents were made (output/documentcount.h).
//
// Storing a document also updates orders and the stock figures of items (quantities.h), so a job does not do this
// itself.
#pragma once

#include "database/records/records.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"

#include <functional>

// Called after the new document is stored, so its number is known. Marks the records that it was made from, for example
// with this number.
using MarkSources = std::function<void()>;

// Gives the document a number and stores it as a draft, without the usual checks. If this fails, shows a message and
// returns false.
bool StoreJobDocument(Register number, void *document, Recid &id, const MarkSources &mark, std::int32_t series);
// `series`: a number in the number series to use, such as 2001 for 2000 to 2999, or 0 for the usual series.
template <class T> bool StoreJobDocument(Record<T> &document, const MarkSources &mark = {}, std::int32_t series = 0) {
  return StoreJobDocument(T::number, document.buffer(), document.id, mark, series);
}

// Stores the draft of an invoice that was made from projects or several orders. `sources` lists the order rows and the
// work that it invoices. The order rows then count as invoiced, unless the user deletes the draft.
bool StoreJobInvoice(Record<InvoiceVc> &invoice, Record<InvSourceVc> &sources, const MarkSources &mark = {},
                     std::int32_t series = 0);
