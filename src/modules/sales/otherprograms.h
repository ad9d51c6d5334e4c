// For documents that were written by another program, such as a web shop. They may name customers and items that do not
// exist here yet.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"

// Creates the customer, the salesperson and the items that do not exist yet, and fills in missing row costs.
void CompleteFromOtherProgram(InvoiceVc &invoice);
// Creates the customer and the items that do not exist yet, and fills in missing row costs. Does nothing if the order
// exists already.
void CompleteFromOtherProgram(OrderVc &order);
