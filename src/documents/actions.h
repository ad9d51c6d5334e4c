// Each of these functions prints the document of a stored record, and marks the record as printed. Returns true if the
// document was printed.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"

bool PrintInvoiceDoc(InvoiceVc &invoice);
bool PrintInvoiceAsFirst(InvoiceVc &invoice); // as if for the first time: all copies, without the stamp "COPY"
bool PrintOrderDoc(OrderVc &order);
bool PrintDeliveryDoc(ShipVc &shipment); // prints the picking list if the delivery is not approved
bool PrintPurchaseOrderDoc(POVc &order);
bool PrintSupplierPaymentDocs(SuppPayVc &payment); // marks an approved payment as sent
