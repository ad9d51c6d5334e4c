/*
 * Resets the whole row first, so that nothing of its earlier content remains, and then sets the
 * fields that must start with another value. The reset has to stay the first step, as it would
 * wipe out the kind and the blanks.
 */
#include "ledger/records/newrows.h"

void InitRegisterRow(InvoiceVc::Row &row, int kind) {
  row = {};
  row.RowKind = static_cast<std::int16_t>(kind);
  row.OrdRow = -1;
  if (kind == 3) return; // this row only has the number of the credited invoice
  for (m4val *amount :
       {&row.Quant, &row.Price, &row.Sum, &row.vRebate, &row.RowCost, &row.Margin, &row.FIFOCost, &row.PriceUnit})
    *amount = m4val::blank();
}

void InitRegisterRow(ShipVc::Row &row) {
  row = {};
  row.OrdRow = -1;
}

void InitRegisterRow(TransactionVc::Row &row, int kind) {
  row = {};
  row.RowKind = static_cast<std::int16_t>(kind);
  row.Qty = row.CurDebit = row.CurCredit = row.ExchRate = m4val::blank();
}

void InitRegisterRow(PurchInvVc::Row &row, int kind) {
  row = {};
  row.RowKind = static_cast<std::int16_t>(kind);
  // Only rows of kind 1 start with a blank sum and quantity. Other kinds keep the values from the
  // reset.
  if (kind == 1) row.Sum = row.Qty = m4val::blank();
}

void InitRegisterRow(SuppPayVc::Row &row, int kind) {
  row = {};
  row.RowKind = static_cast<std::int16_t>(kind);
}

void InitRegisterRow(POVc::Row &row, int kind) {
  row = {};
  row.RowKind = static_cast<std::int16_t>(kind);
  for (m4val *amount : {&row.Qty, &row.Price, &row.Sum, &row.DiscPrc, &row.StockQty, &row.ReceivedQty,
                        &row.InReceiptsQty, &row.UnitFactor, &row.PriceUnit})
    *amount = m4val::blank();
}
