// Goods receipts.
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "modules/stock/tables.h"
#include "registers/GoodsInVc.h"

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

} // namespace

std::span<const RegisterRules> GoodsReceiptRules() {
  static const RegisterRules rules[] = {
      Rules<GoodsInVc>{
          .keep = KeepApproval,
          .defaults = BeginGoodsReceipt,
          .resetDuplicate = CopyGoodsReceipt,
      },
  };
  return rules;
}
