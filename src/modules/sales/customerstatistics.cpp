#include "modules/sales/customerstatistics.h"

#include "database/records/records.h"
#include "ledger/monthtotals.h"
#include "ledger/periods.h"
#include "registers/CustStatVc.h"

#include <span>
#include <utility>

namespace {

enum Kind { sales, invoiced, paid, margin, receivables, kinds };

void Add(std::string_view customer, const tLongDate &date, std::span<const std::pair<Kind, m4val>> amounts) {
  auto statistics = Find<CustStatVc>(Str<20>(customer));
  if (!statistics) {
    statistics->CustCode = customer;
    statistics->Cells = M4NewHandle(0);
  }
  MonthTotals totals(statistics->Cells, kinds);
  for (const auto &[kind, amount] : amounts) totals.add(kind, MonthIndex(date), amount);
  StoreRecord(statistics);
}

} // namespace

void AddCustomerStatistics(std::string_view customer, const tLongDate &date, const CustomerFigures &figures,
                           std::string_view orderedBy) {
  if (date.empty()) return;
  const std::pair<Kind, m4val> all[] = {{sales, figures.sales},
                                        {margin, figures.margin},
                                        {invoiced, figures.invoiced},
                                        {paid, figures.paid},
                                        {receivables, figures.receivables}};
  if (orderedBy.empty() || orderedBy == customer) return Add(customer, date, all);
  Add(orderedBy, date, std::span(all).first(2));
  Add(customer, date, std::span(all).subspan(2));
}
