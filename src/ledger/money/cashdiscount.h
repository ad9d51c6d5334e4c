// What a customer pays if he uses the cash discount of his invoice, rounded as totals are. The printed invoice shows
// this amount, and the window of receipts proposes it.
#pragma once

#include "registers/InvoiceVc.h"

m4val LessCashDiscount(const InvoiceVc &invoice, const m4val &amount);
