// The window of purchase orders: warnings, texts that are inserted for the user, and what he may change. Rules that
// also run when purchase orders are imported from text files are in purchaseordertyping.cpp.
#include "classes/purchase.h"
#include "core/services.h"
#include "messages/Common.h"
#include "messages/Sales.h"
#include "modules/purchase/door.h"
#include "modules/purchase/purchaseorders.h"
#include "modules/purchase/typing.h"
#include "registers/LocationVc.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/typedfields.h"
#include "windows/window/controls.h"

#include <algorithm>

namespace {

using Row = POVc::Row;

// Whether one of the rows is on a goods receipt. Goods receipts refer to rows by their index, so such rows may not
// move.
bool IsOnReceipts(std::span<const Row> rows) {
  return std::ranges::any_of(rows,
                             [](const Row &row) { return !row.InReceiptsQty.isZero() || !row.ReceivedQty.isZero(); });
}

// ---- fields ---------------------------------------------------------------------------------------------------------

void HeaderStored(const POVc &order, FieldRef field) {
  const auto beepUnless = [](bool isKnown) { isKnown ? void() : desktop->machine.beep(); };
  if (field == &POVc::Location) beepUnless(order.Location.empty() || Exists<LocationVc>(order.Location));
  if (field != &POVc::VECode) return;
  const auto supplier = Find<SupplierVc>(order.VECode);
  beepUnless(bool(supplier));
  if (!supplier->WarnText.empty()) ShowErrorMessage(0, supplier->WarnText);
}

void TakeFurtherTexts(Window window, const POVc &order, const POVc &before, int place) {
  if (IsOnReceipts(RowsOf(order).subspan(place))) return;
  const auto offerIn = [&](const POVc &of) {
    return place < std::ssize(RowsOf(of)) ? Find<ItemSupplierVc>(RowsOf(of)[place].ItemCode, of.VECode)
                                          : Record<ItemSupplierVc>();
  };
  const auto source = offerIn(order), old = offerIn(before);
  // Deletes the texts that belong to the old item or supplier.
  if (HasFurtherTexts(RowsOf(order).subspan(place + 1), old.rows()))
    for (std::size_t text = 0; text < old.rows().size(); text++) DeleteMatrixRow(window, place + 1);
  for (const ItemSupplierVc::Row &text : source.rows()) {
    if (MatrixRowCount(window) >= MatrixMaxRows(window)) return ShowLangMessage(msg::TooManyRows);
    InsertMatrixRow(window, ++place, 1);
    ShownRows<Row>(window)[place].Comment = FurtherText(text);
  }
}

// When the supplier changes, the texts below each item are replaced by his. Starts with the last row, as this inserts
// and deletes rows.
void TakeFurtherTexts(Window window, const POVc &order, const POVc &before) {
  if (order.VECode == before.VECode) return;
  for (int place = static_cast<int>(RowsOf(order).size()); place-- > 0;)
    if (!RowsOf(order)[place].ItemCode.empty()) TakeFurtherTexts(window, order, before, place);
}

void CellStored(Window window, const POVc &order, const POVc &before, FieldRef cell) {
  const Row &row = RowsOf(order)[cell.row];
  if (cell == &Row::VEItemCode && !row.VEItemCode.empty() &&
      !Exists(ItemSupplierVc::By::VEItemCode, order.VECode, row.VEItemCode))
    desktop->machine.beep();
  if (cell == &Row::ItemCode && !row.ItemCode.empty())
    Exists<ItemVc>(row.ItemCode) ? TakeFurtherTexts(window, order, before, cell.row) : desktop->machine.beep();
}

// ---- the window -----------------------------------------------------------------------------------------------------

// Whether there is a code, but the user has emptied the name beside it. The name is then filled in again.
bool LacksName(const POVc &order, FieldRef field) {
  if (field == &POVc::VECode) return !order.VECode.empty() && order.VEName.empty();
  if (field != &Row::ItemCode) return false;
  const Row &row = RowsOf(order)[field.row];
  return !row.ItemCode.empty() && row.Comment.empty();
}

void Stored(Window window, const POVc &order, const POVc &before, FieldRef field, bool changed) {
  if (!IsChanging(window) || StoredFlag(window, &POVc::OKFlag) || field.row >= MatrixRowCount(window)) return;
  if (!changed && !LacksName(order, field)) return;
  if (!changed) FollowAgain(window, field);
  field.isCell() ? CellStored(window, order, before, field) : HeaderStored(order, field);
  if (!field.isCell()) TakeFurtherTexts(window, order, before);
  InvalidateWindowRecord(window);
}

// The Enter key moves the cursor from the quantity to the price, but only if the price is missing.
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
          .fieldStoredAfter = Stored,
      },
  };
  return rules;
}
