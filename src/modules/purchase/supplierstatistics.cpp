/*
 * Sums a supplier's figures over a range of months, or adds to one month, in the SuppStatVc record
 * found by supplier code.
 */
#include "modules/purchase/supplierstatistics.h"

#include "ledger/books/monthfigures.h"
#include "registers/SuppStatVc.h"

// The argument only selects the overload for SupplierFigures; its value is not read.
constexpr auto CellsOf(const SupplierFigures &) {
  return std::array{&SupplierFigures::invoiced, &SupplierFigures::purchases, &SupplierFigures::paid,
                    &SupplierFigures::payables};
}

SupplierFigures StatisticsOfSupplier(std::string_view supplier, const tLongDate &first, const tLongDate &last) {
  return FiguresBetween<SupplierFigures>(Find<SuppStatVc>(supplier)->Cells, first, last);
}

void AddSupplierStatistics(std::string_view supplier, const tLongDate &date, const SupplierFigures &figures) {
  AddFigures<SuppStatVc>(figures, date, supplier);
}
