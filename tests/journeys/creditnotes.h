// Credit notes as the help tells to make them: of a copy, which names the invoice in its first row.
#pragma once

#include "ledger/money/terms.h"
#include "ledger/records/newrows.h"
#include "modules/sales/documentdata.h"
#include "windows/needs.h"

// For all of the invoice, or all but one of its rows.
inline Record<InvoiceVc> CreditNoteFor(const Record<InvoiceVc> &invoice, int withoutRow = -1) {
  Record<InvoiceVc> note(*invoice);
  DuplicateRecord(InvoiceVc::number, note.buffer());
  if (withoutRow >= 0) RemoveRow(*note, withoutRow);
  note->PayDeal = "CR";
  ApplyPaymentTerms(*note);
  const InvoiceVc::Row credited{.RowKind = SalesRow::credited, .OrdRow = invoice->SerNr};
  MatRowInsert(InvoiceVc::number, note.buffer(), 0, &credited);
  TakeRate(*note);
  SetMargins(*note);
  return note;
}
