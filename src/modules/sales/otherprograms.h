// For documents that were written by another program, such as a web shop. They may name customers and items that do not
// exist here yet.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"

// Both functions create the customer and the items that do not exist yet, and fill in missing row costs.
void CompleteFromOtherProgram(InvoiceVc &invoice); // creates a missing salesperson, too
void CompleteFromOtherProgram(OrderVc &order);     // does nothing if the order exists
