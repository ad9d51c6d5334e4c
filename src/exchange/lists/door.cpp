/*
 * Ties the number of each list export to the function that writes it, and hands the table to the
 * program's exports in one call. Entries 145 and 162 also carry a `propose` function, which ticks
 * options in a spec.
 */
#include "exchange/lists/door.h"

#include "output/runs.h"

void JoinListExports() {
  const Run runs[] = {
      {131, ExportInvoices},
      {134, ExportCustomerStatistics},
      {135, ExportItemStatistics},
      {136, ExportCustomers},
      {140, ExportSelectedInvoices},
      {.number = 145, .body = ExportOrders, .propose = [](RcVc &spec) { spec.Opt3 = spec.Opt6 = 1; }},
      {154, ExportSalesStatistics},
      {157, ExportOpenInvoices},
      {158, ExportItems},
      {160, ExportPurchaseOrderRows},
      {.number = 162, .body = ExportRecordsByDate, .propose = [](RcVc &spec) { spec.OKmode = 1; }},
      {164, ExportOrdersAndPurchaseOrders},
      {173, ExportTimeRecords},
  };
  exports.add(runs);
}
