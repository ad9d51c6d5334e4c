#include "modules/projects/sums.h"

#include "ledger/stock/toinvoice.h"
#include "modules/projects/budgets.h"
#include "modules/sales/documentdata.h"
#include "registers/CostBudgetVc.h"
#include "registers/TimeBudgetVc.h"

namespace {

template <class T> m4val SumOfBudgets(std::string_view project, m4val T::*field, m4val sum = m4val::blank()) {
  for (auto &budget : Walk<T>(project)) sum += (*budget).*field;
  return sum;
}

WorkKind KindOfWork(const ProjTransVc &work) {
  if (IsBought(work)) return WorkKind::purchases;
  return IsHours(work) ? WorkKind::hours : WorkKind::otherTimeRows;
}

std::vector<MarginEntry> OrderEntries(std::string_view project) {
  std::vector<MarginEntry> entries;
  for (auto &order : Walk(OrderVc::By::PRCode, project).breakable()) {
    ValueAndCost sums;
    for (const OrderVc::Row &row : order.rows())
      if (row.RowKind == SalesRow::item) sums += {NetOf(*order, row), NetOf(*order, row) - row.Margin};
    entries.push_back(
        {OrderVc::number, order.id, order->OrdDate, {}, IntToText(order->SerNr).view(), m4val::blank(), sums});
  }
  return entries;
}

} // namespace

ProjectSums SumProjectTransactions(std::string_view project, Measure measure) {
  const NetPrices net(*Find<ProjectVc>(project));
  const auto measured = [&](const auto &entry) { return Measured(entry, measure, net); };
  const auto budget = BudgetAtHome(project);
  ProjectSums sums;
  for (auto &work : Walk<ProjTransVc>(project).breakable())
    if (!IsCoveredByFixedPrice(*budget, *work))
      (IsInvoiced(*work) ? sums.invoiced : sums.notInvoiced) += measured(*work);
  for (const BudgetRow &row : budget.rows()) {
    if (!IsLeftOut(row)) sums.budget += measured(row);
    if (!IsFixedPrice(*budget, row)) continue;
    if (IsInvoiced(row))
      sums.invoiced += measured(row);
    else if (row.MilestoneDate <= Today())
      sums.notInvoiced += measured(row);
  }
  return sums;
}

m4val ProjectBudgetTotal(std::string_view project) {
  return SumOfBudgets(project, &CostBudgetVc::BudgetSum, SumOfBudgets(project, &TimeBudgetVc::BudgetSum));
}

m4val ProjectInvoiceableTotal(std::string_view project) {
  return SumOfBudgets(project, &CostBudgetVc::InvoiceableSum, SumOfBudgets(project, &TimeBudgetVc::InvoiceableSum));
}

void ValueAndCost::operator+=(const ValueAndCost &more) {
  if (!more.value.isBlank()) value += more.value;
  if (!more.cost.isBlank()) cost += more.cost;
}

std::vector<MarginEntry> MarginEntriesOf(std::string_view project, WorkKind kind) {
  if (kind == WorkKind::orders) return OrderEntries(project);
  std::vector<MarginEntry> entries;
  const NetPrices net(*Find<ProjectVc>(project));
  const auto budget = BudgetAtHome(project);
  for (const BudgetRow &row : budget.rows())
    if (IsFixedPrice(*budget, row) && kind == (IsHours(row) ? WorkKind::hours : WorkKind::otherTimeRows))
      entries.push_back({ProjBudgetVc::number,
                         budget.id,
                         row.MilestoneDate,
                         row.EMCode,
                         row.ArtCode,
                         row.Qty,
                         {.value = net.of(row)}});
  for (auto &work : Walk<ProjTransVc>(project).breakable()) {
    if (KindOfWork(*work) != kind) continue;
    const m4val value = IsCoveredByFixedPrice(*budget, *work) ? m4val::blank() : net.of(*work);
    entries.push_back({ProjTransVc::number,
                       work.id,
                       work->TransDate,
                       work->EMCode,
                       work->ArtCode,
                       work->Qty,
                       {value, CostOf(*work)}});
  }
  return entries;
}

ValueAndCost ProjectOrderSums(std::string_view project, WorkKind kind) {
  ValueAndCost sums;
  for (const MarginEntry &entry : MarginEntriesOf(project, kind)) sums += entry.sums;
  return sums;
}

OrderValues ValuesOf(const OrderVc &order) {
  OrderValues values;
  for (OrderVc::Row row : RowsOf(order)) {
    const OrderVc::Row ordered = row;
    const auto valueOf = [&](const m4val &from, const m4val &to) {
      row.Sum = SumUpTo(ordered, to) - SumUpTo(ordered, from);
      return NetOf(order, row);
    };
    values.invoiced += valueOf(0, row.InvoicedQty);
    values.toInvoice += valueOf(row.InvoicedQty, DueToInvoice(row));
    values.toDeliver += valueOf(DueToInvoice(row), row.Quant);
    values.cost += CostOf(row.ShipOKQty, row);
  }
  return values;
}
