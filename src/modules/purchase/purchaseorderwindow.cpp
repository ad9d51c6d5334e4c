// Typing purchase orders. An item is known by our code or by the supplier's, and brings his price and units along.
#include "classes/purchase.h"
#include "core/services.h"
#include "ledger/money/totals.h"
#include "ledger/typing/planneddelivery.h"
#include "messages/Common.h"
#include "messages/Sales.h"
#include "modules/purchase/door.h"
#include "modules/purchase/purchaseorders.h"
#include "modules/purchase/typing.h"
#include "registers/LocationVc.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/window/controls.h"

#include <algorithm>

namespace {

using Row = POVc::Row;

void ShowTotals(Window window, POVc &order, int = 0) {
  SumTotals(order);
  InvalidateWindowRecord(window);
}

// ---- fields ---------------------------------------------------------------------------------------------------------

void LocationTyped(POVc &order) {
  const auto location = Find<LocationVc>(order.Location);
  if (!location) return order.Location.empty() ? void() : desktop->machine.beep();
  order.DelAddr0 = location->Name;
  order.DelAddr1 = location->Addr1;
  order.DelAddr2 = location->Addr2;
  order.DelAddr3 = location->Addr3;
}

void FieldStored(POVc &order, FieldRef field, bool changed) {
  const bool lacksName = order.VEName.empty() && !order.VECode.empty();
  if (field == &POVc::VECode && (changed || lacksName) && !CopySupplierToRecord(order)) desktop->machine.beep();
  if (field == &POVc::Location && changed) LocationTyped(order);
}

// ---- rows -----------------------------------------------------------------------------------------------------------

// Goods receipts name rows by their place.
bool IsOnReceipts(std::span<const Row> rows) {
  return std::ranges::any_of(rows,
                             [](const Row &row) { return !row.InReceiptsQty.isZero() || !row.ReceivedQty.isZero(); });
}

// What the row said before the code of its item was entered.
Row rowBefore;
void CodeFocused(Window window, POVc &order, FieldRef field) {
  if (field == &Row::ItemCode || field == &Row::VEItemCode)
    rowBefore = field.row < MatrixRowCount(window) ? RowsOf(order)[field.row] : Row();
}

// A price that was typed stays where the right item has none. One that the wrong item has brought goes with it.
void KeepTypedPrice(const POVc &order, Row &row) {
  if (!row.Price.isZero() || rowBefore.Price.isZero()) return;
  Row brought;
  if (const auto item = Find<ItemVc>(rowBefore.ItemCode)) TakeItem(brought, order, *item);
  if (brought.Price != rowBefore.Price) row.Price = rowBefore.Price;
}

void SuppliersCodeTyped(const POVc &order, Row &row) {
  if (row.VEItemCode.empty()) return;
  const auto source = Find(ItemSupplierVc::By::VEItemCode, order.VECode, row.VEItemCode);
  if (!source) return desktop->machine.beep();
  TakeItem(row, order, *Find<ItemVc>(source->ItemCode), *source);
  KeepTypedPrice(order, row);
  WorkOutRow(row);
}

void ItemTyped(Window window, POVc &order, int place) {
  Row &row = RowsOf(order)[place];
  if (row.ItemCode.empty()) return;
  const auto item = Find<ItemVc>(row.ItemCode);
  if (!item) return desktop->machine.beep();
  const auto source = Find<ItemSupplierVc>(item->Code, order.VECode);
  TakeItem(row, order, *item);
  KeepTypedPrice(order, row);
  WorkOutRow(row);
  if (IsOnReceipts(RowsOf(order).subspan(place))) return;
  for (const ItemSupplierVc::Row &text : source.rows()) {
    if (MatrixRowCount(window) >= MatrixMaxRows(window)) return ShowLangMessage(msg::TooManyRows);
    InsertMatrixRow(window, ++place, 1);
    RowsOf(order)[place].Comment = text.Spec.empty() ? " " : text.Spec.view(); // an empty row would not be stored
  }
}

void StockQuantityTyped(Row &row) {
  row.Qty = row.StockQty.isBlank() || row.UnitFactor.isZero() ? row.StockQty : row.StockQty * row.UnitFactor;
  SetSum(row);
}

// The discount becomes the one that gives this sum.
void SumTyped(Row &row) {
  const m4val full = M4ValMulDivDisc(row.StockQty, row.Price, row.PriceUnit, {});
  if (!full.isZero()) row.DiscPrc = M4ValRound(M4ValTimes100(full - row.Sum) / full, 1);
}

void CellStored(Window window, POVc &order, FieldRef cell, bool changed) {
  Row &row = RowsOf(order)[cell.row];
  if (cell == &Row::ItemCode && (changed || row.Comment.empty())) return ItemTyped(window, order, cell.row);
  if (!changed) return;
  if (cell == &Row::VEItemCode) SuppliersCodeTyped(order, row);
  if (cell == &Row::Qty || cell == &Row::UnitFactor) WorkOutRow(row);
  if (cell == &Row::Price || cell == &Row::DiscPrc || cell == &Row::PriceUnit) SetSum(row);
  if (cell == &Row::StockQty) StockQuantityTyped(row);
  if (cell == &Row::Sum) SumTyped(row);
}

// ---- the window -----------------------------------------------------------------------------------------------------

void Stored(Window window, POVc &order, FieldRef field, bool changed) {
  if (field == &POVc::PlanDel && changed) SetField(window, &POVc::PlanDel, InCompanyForm(order.PlanDel));
  if (!IsChanging(window) || StoredFlag(window, &POVc::OKFlag) || field.row >= MatrixRowCount(window)) return;
  field.isCell() ? CellStored(window, order, field, changed) : FieldStored(order, field, changed);
  ShowTotals(window, order);
}

// A price that is known is passed over, on the way to the next item.
bool RowEnter(Window window, POVc &order, FieldRef from) {
  if (from != &Row::Qty || from.row >= std::ssize(RowsOf(order))) return true;
  const Row &row = RowsOf(order)[from.row];
  if (row.ItemCode.empty() || !row.Price.isZero()) return true;
  SelectTab(window, 1, false);
  return !FocusField(window, CellNumber(window, from.row, &Row::Price));
}

bool MayInsertRow(Window window, POVc &order, int) {
  return !IsOnReceipts(RowsOf(order)) && !StoredFlag(window, &POVc::OKFlag) && !StoredFlag(window, &POVc::Closed);
}
bool MayDeleteRow(Window window, POVc &order, int row) {
  if (MayInsertRow(window, order, row)) return true;
  ShowLangMessage(msg::OrderInUse);
  return false;
}

bool MayEdit(Window, POVc &order, FieldRef field, bool show) {
  const bool isItem = field == &Row::ItemCode || field == &Row::VEItemCode;
  if (!isItem || field.row >= std::ssize(RowsOf(order)) || !IsOnReceipts(RowsOf(order).subspan(field.row, 1)))
    return true;
  if (show) ShowLangMessage(msg::OrderInUse);
  return false;
}

} // namespace

std::span<const WindowRules> PurchaseOrderWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<POVc>{
          .windowClass = PurchOrderClass,
          .mayEditField = MayEdit,
          .mayInsertRow = MayInsertRow,
          .mayDeleteRow = MayDeleteRow,
          .rowEnter = RowEnter,
          .fieldFocused = CodeFocused,
          .fieldStored = Stored,
          .rowsChanged = ShowTotals,
          .buttonPressed = Stored,
      },
  };
  return rules;
}
