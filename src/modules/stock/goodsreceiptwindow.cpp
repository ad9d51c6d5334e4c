// The goods receipt window. The rules that run when the user types a field are in goodsreceipttyping.cpp.
#include "classes/stock.h"
#include "core/services.h"
#include "modules/stock/door.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "windows/records/typedfields.h"
#include "windows/window/events.h"

static void FieldStored(Window window, const GoodsInVc &receipt, FieldRef field, bool changed) {
  if (!(field == &GoodsInVc::Row::ItemCode)) return;
  const GoodsInVc::Row &row = RowsOf(receipt)[field.row];
  if (row.ItemCode.empty() || !(changed || row.Spec.empty())) return;
  if (!Exists<ItemVc>(row.ItemCode)) return desktop->machine.beep();
  if (!changed) FollowAgain(window, field);
}

std::span<const WindowRules> GoodsReceiptWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<GoodsInVc>{.windowClass = GoodsInClass, .fieldStored = FieldStored}};
  return rules;
}
