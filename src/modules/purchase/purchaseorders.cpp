// Purchase orders.
#include "modules/purchase/purchaseorders.h"

#include "database/records/session.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/purchase/door.h"
#include "registers/GoodsInVc.h"
#include "registers/SupplierVc.h"

namespace {

void BeginPurchaseOrder(POVc &order) {
  BlankAmounts(order);
  order.TransDate = Today();
  order.OurContact = CurrentSession().documentCode;
  order.SalesOrderNr = -1;
  TakeNumberAway(order);
}

void CopyPurchaseOrder(POVc &order) {
  order.OKFlag = order.Closed = order.PrintFlag = order.ReceivedFlag = order.OpenFlag = 0;
  order.SalesOrderNr = -1;
  TakeNumberAway(order);
  for (POVc::Row &row : RowsOf(order)) row.ReceivedQty = row.InReceiptsQty = 0;
}

void KeepPurchaseOrder(const POVc &stored, POVc &order) {
  KeepSet(stored, order, &POVc::OKFlag);
  KeepInRows(stored, order, &POVc::Row::ReceivedQty, &POVc::Row::InReceiptsQty);
}

bool MayDeletePurchaseOrder(const POVc &order, bool show) {
  return MayDeleteUnless(order.ReceivedFlag || Exists(GoodsInVc::By::PONr, order.SerNr), show);
}

} // namespace

bool CopySupplierToRecord(POVc &order) {
  const auto supplier = Find<SupplierVc>(order.VECode);
  if (!supplier) return false;
  order.VEName = supplier->Name;
  order.VEContact = supplier->Contact;
  order.Addr1 = supplier->Addr1;
  order.Addr2 = supplier->Addr2;
  order.Addr3 = supplier->Addr3;
  order.PayTerm = supplier->PayTerm;
  order.SalesKind = supplier->VATKind;
  order.CurncyCode = supplier->CurncyCode;
  order.LangCode = supplier->LangCode;
  order.DelMode = supplier->DelMode;
  order.DelTerms = supplier->DelTerms;
  if (!supplier->WarnText.empty()) ShowErrorMessage(0, supplier->WarnText);
  return true;
}

std::span<const RegisterRules> PurchaseOrderRules() {
  static const RegisterRules rules[] = {
      Rules<POVc>{
          .keep = KeepPurchaseOrder,
          .mayDelete = MayDeletePurchaseOrder,
          .defaults = BeginPurchaseOrder,
          .resetDuplicate = CopyPurchaseOrder,
      },
  };
  return rules;
}
