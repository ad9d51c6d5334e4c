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

// Marks the sources as used, for example by entering the number of the new document in them. The document already has
// its number when this is called.
using MarkSources = std::function<void()>;

// Gives the document its number and stores it. Does not run the `validate` rule: the document is a draft, which the
// user checks next. `series` is any number from the number series to be used; 0 for the usual series. If false is
// returned, nothing was stored, and a message has told the user why.
bool StoreJobDocument(Register number, void *document, Recid &id, const MarkSources &mark, std::int32_t series);
template <class T> bool StoreJobDocument(Record<T> &document, const MarkSources &mark = {}, std::int32_t series = 0) {
  return StoreJobDocument(T::number, document.buffer(), document.id, mark, series);
}

// Stores an invoice that was made from projects or several orders. `sources` lists the order rows and the work that it
// invoices. Ordered quantities in this list count as invoiced until the draft is deleted.
bool StoreJobInvoice(Record<InvoiceVc> &invoice, Record<InvSourceVc> &sources, const MarkSources &mark = {},
                     std::int32_t series = 0);
