// Declares the reports on quotations, orders, deliveries and purchase orders, and JoinOrderReports(), which adds them
// to the list of reports.
#pragma once

#include "output/runs.h"

void JoinOrderReports();

void OrderJournal(const RcVc &spec);
void QuotationJournal(const RcVc &spec);
void PurchaseOrderJournal(const RcVc &spec);
void OrderValuesAndMargins(const RcVc &spec);
void OrdersPerObject(const RcVc &spec);

void OrderStatus(const RcVc &spec);
void OrderStatusByComponent(const RcVc &spec);
void OrdersToDeliver(const RcVc &spec);
void OrdersToInvoice(const RcVc &spec);
void PurchaseOrderStatus(const RcVc &spec);
void BacklogByGroup(const RcVc &spec);

void DeliveryList(const RcVc &spec);
void DeliveryValues(const RcVc &spec);
void OrderHistory(const RcVc &spec);
void OrderCheck(const RcVc &spec);
