// Sums up the rows of sales documents and purchase orders into their totals. Call SumTotals when a row has changed:
//
//   row.Sum = PriceOf(row.Quant, row);
//   SumTotals(invoice);
//
// Sales abroad have no VAT. If their prices include VAT, it is subtracted from the total.
#pragma once

#include "core/m4val.h"
#include "registers/ContractVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ProFormaVc.h"
#include "registers/QTVc.h"

void SumTotals(QTVc &quotation);
void SumTotals(OrderVc &order);
void SumTotals(POVc &order);
void SumTotals(InvoiceVc &invoice);
void SumTotals(ProFormaVc &invoice);
void SumTotals(ContractVc &contract);

m4val ValueOfGoods(const POVc &order); // the rows with an item, in the currency of the order

// What this quantity of a row costs, less the discount. The price of the row is for PriceUnit units.
template <class Row> m4val PriceOf(const m4val &quantity, const Row &row) {
  return M4ValMulDivDisc2(quantity, row.Price, row.PriceUnit, row.vRebate);
}
// What a quantity has cost the company. RowCost is always the cost of one unit, even if the price is for PriceUnit
// units.
template <class Row> m4val CostOf(const m4val &quantity, const Row &row) {
  return M4ValMulDivDisc2(quantity, row.RowCost, {}, {});
}

// Values of RowKind in sales documents. Rows of all other kinds are only texts.
namespace SalesRow {
constexpr std::int16_t item = 1;
constexpr std::int16_t credited = 3; // the first row of a credit note: its OrdRow is the number of the credited invoice
constexpr std::int16_t amount = 4;
constexpr std::int16_t downPayment = 5;
} // namespace SalesRow

constexpr bool CarriesAmount(int rowKind) {
  return rowKind == SalesRow::item || rowKind == SalesRow::amount || rowKind == SalesRow::downPayment;
}
template <class Row> bool HasAmount(const Row &row) { return CarriesAmount(row.RowKind); }
