// Lists of invoices, orders, statistics and registers for other programs: app/wiring.cpp calls JoinListExports, which
// adds them to the program's exports.
#pragma once

#include "registers/RcVc.h"

void JoinListExports();

// invoices.cpp
void ExportInvoices(const RcVc &spec);
void ExportOpenInvoices(const RcVc &spec);
void ExportSelectedInvoices(const RcVc &spec);
// orders.cpp
void ExportOrders(const RcVc &spec);
void ExportPurchaseOrderRows(const RcVc &spec);
void ExportOrdersAndPurchaseOrders(const RcVc &spec);
// statistics.cpp
void ExportCustomerStatistics(const RcVc &spec);
void ExportItemStatistics(const RcVc &spec);
void ExportSalesStatistics(const RcVc &spec);
// registers.cpp
void ExportCustomers(const RcVc &spec);
void ExportItems(const RcVc &spec);
void ExportTimeRecords(const RcVc &spec);
// bydate.cpp
void ExportRecordsByDate(const RcVc &spec);
