// How a job stores the documents that it makes, such as the invoices of contracts or a proposal of payments.
//
// Each source is to go into one document, and only one. So a document is built without a number and without changing
// anything, and then stored together with the marks on its sources: a job that is broken off, or runs out of numbers,
// leaves the rest to the next run.
//
//   auto invoice = NewRecord<InvoiceVc>();
//   ...
//   const auto mark = [&] {
//     work->InvNr = invoice->SerNr;
//     StoreRecord(work);
//   };
//   if (!StoreJobDocument(invoice, mark)) return;
//
// Its user is told how many there are (output/documentcount.h).
//
// The rules of quantities run as for any store (quantities.h), so orders and item status need no marks.
#pragma once

#include "database/records/records.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"

#include <functional>

// Stores what tells that the sources are used. The document has its number by then.
using MarkSources = std::function<void()>;

// Draws its number, from the series that holds `series` where that is given, and stores it without its check: the user
// looks it over next. False: nothing is stored or marked, the user has been told why, and the run has failed.
bool StoreJobDocument(Register number, void *document, Recid &id, const MarkSources &mark, std::int32_t series);
template <class T> bool StoreJobDocument(Record<T> &document, const MarkSources &mark = {}, std::int32_t series = 0) {
  return StoreJobDocument(T::number, document.buffer(), document.id, mark, series);
}

// The same with the list of what went into the invoice, of which the job fills in only the rows. Quantities of orders in
// it count as invoiced until the draft is deleted.
bool StoreJobInvoice(Record<InvoiceVc> &invoice, Record<InvSourceVc> &sources, const MarkSources &mark = {},
                     std::int32_t series = 0);
