// What a customer pays if he uses the cash discount of his invoice. The amount is rounded in the same way as the total
// of the invoice. The printed invoice shows it, and the window of receipts proposes it.
#pragma once

#include "registers/InvoiceVc.h"

m4val LessCashDiscount(const InvoiceVc &invoice, const m4val &amount);
