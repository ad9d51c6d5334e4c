// What a customer pays who keeps his cash discount: rounded as totals are. His invoice asks for it, and the window of receipts
// proposes it.
#pragma once

#include "registers/InvoiceVc.h"

m4val LessCashDiscount(const InvoiceVc &invoice, const m4val &amount);
