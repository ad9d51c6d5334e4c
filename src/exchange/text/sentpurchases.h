// Purchase orders and purchase invoices that other programs send. What they leave out is worked out as the window does while
// somebody types: the supplier brings his address and terms, an item his price for it, an account its name and VAT code.
// What they give stays.
#pragma once

#include "exchange/text/layouts.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"

void WorkOutUnsent(POVc &order, const SentFields &sent);
void WorkOutUnsent(PurchInvVc &invoice, const SentFields &sent);
