// These functions print a stored record, and mark it as printed. They return true if the document was printed. Lists,
// windows and the rules after a store call them through the record actions, batches call them directly.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"

bool PrintInvoiceDoc(InvoiceVc &invoice);
bool PrintInvoiceAsFirst(InvoiceVc &invoice); // prints as for the first time: all copies, and no stamp "COPY"
bool PrintOrderDoc(OrderVc &order);
bool PrintDeliveryDoc(ShipVc &shipment); // prints the picking list if the delivery is not approved
bool PrintPurchaseOrderDoc(POVc &order);
bool PrintSupplierPaymentDocs(SuppPayVc &payment); // an approved payment counts as sent afterwards
