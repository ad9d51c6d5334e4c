// Typing a goods receipt. What a unit costs follows its price, the rate and the surcharges; costs of the whole receipt,
// such as freight, are spread over the rows by their value.
#include "classes/stock.h"
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "modules/stock/door.h"
#include "registers/ItemVc.h"
#include "registers/SupplierVc.h"
#include "windows/records/fields.h"

#include <algorithm>

namespace {

using Row = GoodsInVc::Row;

void WorkOutCost(const GoodsInVc &receipt, Row &row) {
  PurchasedUnit unit{
      .item = row.ItemCode, .price = row.Price, .rate = receipt.ExchRate, .inclVat = receipt.InclVAT == 1};
  unit.addOn1 = row.AddOn1, unit.addOn2 = row.AddOn2, unit.extraAmount = row.ExtraAmount;
  row.UnitCost = CalcCostPrice(unit);
}

void ShowSums(Window window, GoodsInVc &receipt) {
  SumRows(receipt);
  InvalidateWindowRecord(window);
}

void WorkOutCosts(Window window, GoodsInVc &receipt) {
  for (Row &row : RowsOf(receipt)) WorkOutCost(receipt, row);
  ShowSums(window, receipt);
}

// A cost that is typed explains itself by the first surcharge, which stays a percentage when it was one.
void TakeCost(const GoodsInVc &receipt, Row &row) {
  const m4val price = NetPriceOf(receipt, row);
  const m4val surcharge = row.UnitCost - price - row.ExtraAmount - EvalPercentText(price, row.AddOn2);
  if (row.AddOn1.view().ends_with('%') && !price.isZero()) {
    const m4val percent = M4ValTimes100(surcharge) / price;
    row.AddOn1 = Field2Str(&percent, ftDec3).str() + "%";
  } else {
    row.AddOn1 = Field2Str(&surcharge, ftDec23).view();
  }
}

// ---- costs of the whole receipt ---------------------------------------------------------------------------------------

// Each row that has a quantity gets its share for one unit, and the last one what is not given yet.
void Spread(const m4val &amount, m4val given, std::vector<Row *> rows, void (*give)(Row &row, const m4val &share)) {
  constexpr int decimals = 5;
  std::erase_if(rows, [](const Row *row) { return row->Qty.isZero(); });
  m4val value;
  for (const Row *row : rows) value += row->Qty * row->Price;
  for (Row *row : rows) {
    const m4val exact = row == rows.back() ? (amount - given) / row->Qty : row->Price * amount / value;
    const m4val share = M4ValRound(exact, decimals);
    given += row->Qty * share;
    give(*row, share);
  }
}

void SpreadFirstCost(GoodsInVc &receipt) {
  std::vector<Row *> rows;
  for (Row &row : RowsOf(receipt)) rows.push_back(&row);
  Spread(receipt.ExtraCost1, 0, rows, [](Row &row, const m4val &share) { row.ExtraAmount = share; });
}

// Rows with a percentage keep it.
void SpreadSecondCost(GoodsInVc &receipt) {
  m4val given;
  std::vector<Row *> rows;
  for (Row &row : RowsOf(receipt))
    if (row.AddOn2.view().ends_with('%'))
      given += row.Qty * EvalPercentText(NetPriceOf(receipt, row), row.AddOn2);
    else
      rows.push_back(&row);
  Spread(receipt.ExtraCost2, given, rows,
         [](Row &row, const m4val &share) { row.AddOn2 = Field2Str(&share, ftDec3).view(); });
}

// ---- what was typed ---------------------------------------------------------------------------------------------------

void TakeItem(const GoodsInVc &receipt, Row &row) {
  const auto item = Find<ItemVc>(row.ItemCode);
  if (!item) return desktop->machine.beep();
  row.Spec = item->Name;
  row.Price = item->CostPrice;
  WorkOutCost(receipt, row);
}

void CellStored(Window window, GoodsInVc &receipt, FieldRef cell, bool changed) {
  Row &row = RowsOf(receipt)[cell.row];
  if (cell == &Row::ItemCode && !row.ItemCode.empty() && (changed || row.Spec.empty()))
    TakeItem(receipt, row);
  else if (!changed)
    return;
  else if (cell == &Row::Price || cell == &Row::AddOn1 || cell == &Row::AddOn2 || cell == &Row::ExtraAmount)
    WorkOutCost(receipt, row);
  else if (cell == &Row::UnitCost)
    TakeCost(receipt, row);
  ShowSums(window, receipt);
}

void FieldStored(Window window, GoodsInVc &receipt, FieldRef field, bool changed) {
  if (field.isCell()) return CellStored(window, receipt, field, changed);
  if (!changed) return;
  if (field == &GoodsInVc::VECode) {
    if (const auto supplier = Find<SupplierVc>(receipt.VECode)) SetField(window, &GoodsInVc::VEName, supplier->Name);
    return;
  }
  if (field == &GoodsInVc::TransDate || field == &GoodsInVc::CurncyCode)
    receipt.ExchRate = GetExchangeRate(receipt.CurncyCode, receipt.TransDate);
  else if (field == &GoodsInVc::ExtraCost1)
    SpreadFirstCost(receipt);
  else if (field == &GoodsInVc::ExtraCost2)
    SpreadSecondCost(receipt);
  else if (field != &GoodsInVc::ExchRate)
    return;
  WorkOutCosts(window, receipt);
}

} // namespace

std::span<const WindowRules> GoodsReceiptWindowRules() {
  static const WindowRules rules[] = {WindowRulesFor<GoodsInVc>{
      .windowClass = GoodsInClass,
      .fieldStored = FieldStored,
      .rowsChanged = [](Window window, GoodsInVc &receipt, int) { ShowSums(window, receipt); },
      .buttonPressed =
          [](Window window, GoodsInVc &receipt, FieldRef control, bool) {
            if (control == &GoodsInVc::InclVAT) WorkOutCosts(window, receipt);
          },
  }};
  return rules;
}
