#include "ledger/records/newrecords.h"

#include "database/records/session.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/numbers.h"

tLongDate Today() {
  M4SetToday();
  return CurrentDate;
}
tLongDate NextTransactionDate() { return lastTransactionDate.empty() ? Today() : lastTransactionDate; }

void TakeNumberAway(Register number, void *document) {
  const std::int32_t serial =
      runMode == RunMode::local ? NextSerialNumber(number, GetRecordDate(number, document)) : -1;
  std::memcpy(static_cast<std::byte *>(document) + FindDocumentKind(number)->serial, &serial, sizeof serial);
}

void BlankAmounts(Register number, void *record) {
  const m4val blank = m4val::blank();
  for (const FieldDesc &field : DescribeRecord(number).fields)
    if (IsAmountType(field.type)) std::memcpy(static_cast<std::byte *>(record) + field.offset, &blank, sizeof blank);
}

void InitRegisterRow(InvoiceVc::Row &row, int kind) {
  row = {};
  row.RowKind = static_cast<std::int16_t>(kind);
  row.OrdRow = -1;
  if (kind == 3) return; // names the credited invoice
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
