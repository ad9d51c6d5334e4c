#include "modules/projects/takeover.h"

#include "ledger/money/amounts.h"
#include "ledger/records/recordworks.h"
#include "messages/Common.h"
#include "modules/projects/budgets.h"
#include "registers/ItemVc.h"

namespace {

// ---- transactions ---------------------------------------------------------------------------------------------------

// A project transaction for a row of an imported budget. The callers add its markup and cost.
template <class T>
Record<ProjTransVc> NewWork(const T &budget, std::int16_t source, const m4val &quantity, const m4val &price) {
  Record<ProjTransVc> work(
      ProjTransVc{.TransDate = Today(), .SourceKind = source, .ArtCode = budget.ArtCode, .PRCode = budget.PRCode});
  TakeOffDocument(*work);
  work->Qty = work->InvQty = quantity;
  work->Price = price;
  work->Discount = budget.DiscountPct;
  work->Sum = M4ValMulDivDisc2(quantity, price, {}, budget.DiscountPct);
  work->UnitCost = work->Margin = m4val::blank();
  return work;
}

// Makes one project transaction for the hours that are to be invoiced, and one for the hours that are not. The cost is
// divided between the two. The first one gets the whole surcharge.
void StoreWork(const TimeBudgetVc &budget, const TimeBudgetVc::Row &row) {
  m4val surcharge = row.Surcharge, costLeft = row.CostVal, hoursLeft = row.InvQty + row.NoInvQty;
  for (const auto &[hours, invoice] : {std::pair(row.InvQty, NotInvoiced), {row.NoInvQty, InvoicedElsewhere}}) {
    if (hours.isZero()) continue;
    auto work = NewWork(budget, WorkSource::timeSheet, hours, row.UnitPrice);
    work->EMCode = row.Person;
    work->PriceKind = ItemKind::time;
    work->InvNr = invoice;
    work->MarkupText = M4ValToText(surcharge, 2);
    work->Sum += std::exchange(surcharge, m4val::blank());
    if (!row.CostVal.isZero()) {
      const m4val cost = M4ValRound(costLeft * hours / hoursLeft, 2);
      work->UnitCost = cost / hours;
      work->Margin = work->Sum - cost;
      costLeft -= cost;
      hoursLeft -= hours;
    }
    StoreRecord(work);
  }
}

void StoreWork(const CostBudgetVc &budget, const CostBudgetVc::Row &row) {
  const auto store = [&](const m4val &leftOut, std::int32_t invoice) {
    auto work = NewWork(budget, WorkSource::purchaseInvoice, 1, M4ValRound(row.RegQty * row.UnitPrice, 2) - leftOut);
    work->InvNr = invoice;
    if (!row.MarkupPct.isBlank()) work->MarkupText = M4ValToText(row.MarkupPct, 2).str() + "%";
    work->Sum = M4ValRound(AddPercent(work->Sum, row.MarkupPct), 2);
    StoreRecord(work);
  };
  if (!row.RegSum.isZero()) store(row.NoInvSum, NotInvoiced);
  if (!row.NoInvSum.isZero()) store(row.RegSum - row.NoInvSum, InvoicedElsewhere);
}

// ---- the budget -----------------------------------------------------------------------------------------------------

template <class T> BudgetRow PlannedRow(const T &from, const typename T::Row &planned) {
  BudgetRow row = {.ArtCode = from.ArtCode, .RowText = from.Comment, .Qty = planned.BudgetQty};
  row.Price = planned.UnitPrice;
  row.Discount = from.DiscountPct;
  row.Sum = M4ValMulDivDisc2(row.Qty, row.Price, {}, row.Discount);
  if constexpr (requires { planned.Person; }) row.EMCode = planned.Person;
  row.RateMode = from.FixedSum == BudgetRowPriceMode::fixedPrice ? BudgetRowPriceMode::asWorked : from.FixedSum;
  row.ItemType = Find<ItemVc>(from.ArtCode)->ItemType;
  row.RowInvNr = NotInvoiced;
  return row;
}

template <class T> void TakeOverRows(const T &from) {
  auto budget = Find<ProjBudgetVc>(from.PRCode);
  const std::size_t rowsBefore = budget.rows().size();
  for (const typename T::Row &row : RowsOf(from)) {
    StoreWork(from, row);
    if (row.BudgetQty.isZero()) continue;
    if (HasRoomForRow(*budget))
      AddRow(*budget, PlannedRow(from, row));
    else
      TellAtImportEnd(msg::TooManyRows);
  }
  if (budget.rows().size() == rowsBefore) return;
  budget->PRCode = from.PRCode;
  if (!budget) budget->ProjName = from.ProjName;
  SumRows(*budget);
  StoreRecord(budget);
}

} // namespace

void TakeOver(const TimeBudgetVc &budget) { TakeOverRows(budget); }
void TakeOver(const CostBudgetVc &budget) { TakeOverRows(budget); }
