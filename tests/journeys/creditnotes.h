// Makes credit notes as the help describes it: duplicate the invoice, give the copy the payment terms CR, and type the
// number of the invoice in the first row.
#pragma once

#include "database/records/rules.h"
#include "ledger/money/terms.h"
#include "ledger/records/newrows.h"
#include "modules/sales/documentdata.h"
#include "windows/needs.h"

// Credits the whole invoice, or all of its rows except `withoutRow`.
inline Record<InvoiceVc> CreditNoteFor(const Record<InvoiceVc> &invoice, int withoutRow = -1) {
  Record<InvoiceVc> note(*invoice);
  DuplicateRecord(InvoiceVc::number, note.buffer());
  if (withoutRow >= 0) RemoveRow(*note, withoutRow);
  Record<InvoiceVc> before(*note);
  note->PayDeal = "CR";
  FollowTyped(InvoiceVc::number, note.buffer(), before.buffer(), {.offset = OffsetOf(&InvoiceVc::PayDeal)});
  const InvoiceVc::Row credited{.RowKind = SalesRow::credited, .OrdRow = -1};
  MatRowInsert(InvoiceVc::number, note.buffer(), 0, &credited);
  before = Record<InvoiceVc>(*note);
  note.rows()[0].OrdRow = invoice->SerNr;
  FollowTyped(InvoiceVc::number, note.buffer(), before.buffer(),
              {.offset = OffsetOf(&InvoiceVc::Row::OrdRow), .row = 0});
  return note;
}
