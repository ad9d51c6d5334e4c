// Printing a stored record, and noting on it that it was printed. Lists and windows do so by the record actions, the rules
// after a store by the same ones, and batches by calling these. They are true when the document was printed.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"

bool PrintInvoiceDoc(InvoiceVc &invoice);
bool PrintInvoiceAsFirst(InvoiceVc &invoice); // with all its copies and without a stamp, though it was printed before
bool PrintOrderDoc(OrderVc &order);
bool PrintDeliveryDoc(ShipVc &shipment); // the picking list, until it is approved
bool PrintPurchaseOrderDoc(POVc &order);
bool PrintSupplierPaymentDocs(SuppPayVc &payment); // an approved one counts as sent from then on
