#include "exchange/lists/door.h"

#include "output/runs.h"

void JoinListExports() {
  const Run runs[] = {
      {131, ExportInvoices},          {134, ExportCustomerStatistics}, {135, ExportItemStatistics},
      {136, ExportCustomers},         {140, ExportSelectedInvoices},   {145, ExportOrders},
      {154, ExportSalesStatistics},   {157, ExportOpenInvoices},       {158, ExportItems},
      {160, ExportPurchaseOrderRows}, {162, ExportRecordsByDate},      {164, ExportOrdersAndPurchaseOrders},
      {173, ExportTimeRecords},
  };
  exports.add(runs);
}
