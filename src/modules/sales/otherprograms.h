// Documents that another program has written, such as that of a shop. They may name what this company has never heard of.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"

// They make the customer and the items that the company does not know yet, and fill in missing row costs.
void CompleteFromOtherProgram(InvoiceVc &invoice); // its salesman too
void CompleteFromOtherProgram(OrderVc &order);     // nothing for one that exists
