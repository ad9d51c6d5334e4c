// Goods receipts.
#include "ledger/amounts.h"
#include "ledger/deleting.h"
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "ledger/rowsums.h"
#include "modules/stock/tables.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "values/SerialMode.h"

namespace {

void BeginGoodsReceipt(GoodsInVc &receipt) {
  BlankAmounts(receipt);
  receipt.RegDate = receipt.TransDate = Today();
  receipt.PONr = -1;
  TakeNumberAway(receipt);
}

void CopyGoodsReceipt(GoodsInVc &receipt) {
  receipt.OKFlag = 0;
  receipt.PONr = -1;
  TakeNumberAway(receipt);
  for (GoodsInVc::Row &row : RowsOf(receipt)) row.PORow = -1;
}

bool MayDeleteGoodsReceipt(const GoodsInVc &receipt, bool show) {
  return MayDeleteUnless(receipt.OKFlag && !MayDeleteByDate(receipt.TransDate), show, msg::ApprovedOrOfOrder);
}

// ---- from a purchase order --------------------------------------------------------------------------------------------

// What the order has in extra costs falls on its rows by their value. The answer is for one unit of that value.
m4val ExtraCostShare(const POVc &order) {
  m4val value;
  for (const POVc::Row &row : RowsOf(order)) value += row.Sum;
  return EvalPercentText(order.AddOnBase, order.AddOn) / value;
}

GoodsInVc::Row RowFor(const GoodsInVc &receipt, const POVc::Row &ordered, int decimals, const m4val &share) {
  GoodsInVc::Row row;
  row.ItemCode = ordered.ItemCode;
  row.Spec = ordered.Comment;
  row.VEItemCode = ordered.VEItemCode;
  row.Variant = ordered.Variant;
  row.Price = M4ValRound(M4ValMulDivDisc(1, ordered.Price, ordered.PriceUnit, ordered.DiscPrc), decimals);
  const m4val addOn =
      EvalPercentText(MultiplyByRate(row.Price, receipt.ExchRate, 5),
                      Find<ItemSupplierVc>(ordered.ItemCode, receipt.VECode, ordered.VEItemCode)->AddOn);
  row.AddOn1 = Field2Str(&addOn, ftDec3); // as an amount in home currency
  row.ExtraAmount = share.isZero() ? m4val::blank() : M4ValRound(share * row.Price, 5);
  row.UnitCost = CalcCostPrice({.item = row.ItemCode,
                                .price = row.Price,
                                .rate = receipt.ExchRate,
                                .addOn1 = row.AddOn1,
                                .extraAmount = row.ExtraAmount});
  return row;
}

// All that has not arrived yet; units with a serial number of their own in a row each.
bool FillGoodsReceiptFromPurchaseOrder(GoodsInVc &receipt, const POVc &order) {
  if (order.Closed) return false;
  receipt.PONr = order.SerNr;
  receipt.VECode = order.VECode;
  receipt.VEName = order.VEName;
  receipt.CurncyCode = order.CurncyCode;
  receipt.Location = order.Location;
  receipt.ExchRate = order.ExchRate.isBlank() ? GetExchangeRate(order.CurncyCode, receipt.TransDate) : order.ExchRate;
  const m4val share = ExtraCostShare(order);
  const auto rows = RowsOf(order);
  for (int place = 0; place < std::ssize(rows); place++) {
    const auto item = Find<ItemVc>(rows[place].ItemCode);
    if (!item) continue;
    const bool isUnique = item->SerialMode == SerialMode::oneForEachUnit;
    GoodsInVc::Row row = RowFor(receipt, rows[place], isUnique ? 2 : 5, share);
    row.PORow = place;
    for (m4val left = rows[place].Qty - rows[place].ReceivedQty; left > 0 && HasRoomForRow(receipt); left -= row.Qty) {
      row.Qty = isUnique ? std::min(left, m4val(1)) : left;
      AddRow(receipt, row);
    }
  }
  SumRows(receipt);
  return !RowsOf(receipt).empty();
}

} // namespace

std::span<const RegisterRules> GoodsReceiptRules() {
  static const RegisterRules rules[] = {
      Rules<GoodsInVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteGoodsReceipt,
          .defaults = BeginGoodsReceipt,
          .resetDuplicate = CopyGoodsReceipt,
      },
  };
  return rules;
}

std::span<const RecordWork> GoodsReceiptWorks() {
  static const RecordWork works[] = {
      {CreateFrom::goodsReceiptFromPurchaseOrder, FillGoodsReceiptFromPurchaseOrder, &GoodsInVc::PONr},
  };
  return works;
}
