#include "reports/orders/door.h"

void JoinOrderReports() {
  static const Run runs[] = {
      {4, OrderJournal},      {7, DeliveryList},     {54, OrderStatus},          {58, OrderValuesAndMargins},
      {59, QuotationJournal}, {64, OrdersToDeliver}, {75, PurchaseOrderJournal}, {81, PurchaseOrderStatus},
      {97, OrdersPerObject},  {110, OrderHistory},   {111, DeliveryValues},      {118, OrdersToInvoice},
      {120, BacklogByGroup},  {167, OrderCheck},
  };
  reports.add(runs);
}
