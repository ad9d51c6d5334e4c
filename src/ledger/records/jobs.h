// How a job stores the documents that it makes, such as the invoices of contracts or a proposal of payments.
//
// Each source must go into exactly one document. So a job first builds a document without a number and without changing
// anything, and then stores it together with the marks on its sources. If the job is broken off or runs out of numbers,
// the user can start it again: it then makes the documents that are missing.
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
// Storing a document also updates orders and the item status (quantities.h), so a job does not do this itself.
#pragma once

#include "database/records/records.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"

#include <functional>

// Marks the sources as used, for example by entering the number of the new document in them. The document already has
// its number when this is called.
using MarkSources = std::function<void()>;

// Gives the document its number and stores it without the `validate` rule, as the user checks the draft next. If
// `series` is given, the number comes from the number series that contains it. False: nothing is stored or marked, a
// message was shown, and the job has failed.
bool StoreJobDocument(Register number, void *document, Recid &id, const MarkSources &mark, std::int32_t series);
template <class T> bool StoreJobDocument(Record<T> &document, const MarkSources &mark = {}, std::int32_t series = 0) {
  return StoreJobDocument(T::number, document.buffer(), document.id, mark, series);
}

// As StoreJobDocument, for an invoice with a list of its sources. The job fills in only the rows of that list.
// Quantities of orders in the list count as invoiced until the draft is deleted.
bool StoreJobInvoice(Record<InvoiceVc> &invoice, Record<InvSourceVc> &sources, const MarkSources &mark = {},
                     std::int32_t series = 0);
