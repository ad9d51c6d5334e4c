#include "ledger/stock/deliveryvalue.h"

#include "ledger/money/totals.h"
#include "ledger/money/vat.h"

DeliveryValue DeliveryValueAtOrderPrices(const ShipVc &shipment, const OrderVc &order) {
  Record<OrderVc> delivered(order);
  const auto ordered = delivered.rows();
  for (OrderVc::Row &row : ordered) row.Sum = m4val::blank();
  for (const ShipVc::Row &row : RowsOf(shipment))
    if (row.OrdRow >= 0 && row.OrdRow < std::ssize(ordered))
      ordered[row.OrdRow].Sum += PriceOf(row.Qty, ordered[row.OrdRow]);
  SumTotals(*delivered);
  m4val net;
  for (const OrderVc::Row &row : ordered) net += AmountLessVat(row.VATCode, row.Sum, order.InclVAT);
  return {net, delivered->Total};
}
