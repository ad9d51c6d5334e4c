// The account "Goods received, not yet invoiced" (GoodsInAcc). A goods receipt credits the account, and the supplier's
// invoice debits it. Either of them may come first.
//
// In a foreign currency, the two have different exchange rates, which would leave a difference on the account. So
// whichever is posted last takes this difference off the account, as an exchange gain or loss. The same holds for goods
// that are sent back and credited.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/PurchInvVc.h"

// How much more the rows of the invoice debit to GoodsInAcc than the goods of its purchase order have credited. 0 in
// home currency, and for an invoice without a purchase order. A credit note credits what its invoice has debited; the
// difference is above 0 if it credits too much.
m4val DifferenceOnGoods(const PurchInvVc &invoice);
// How much more the goods receipt credits to GoodsInAcc than earlier invoices have debited. `posted` is the amount that
// the goods receipt credits.
m4val DifferenceOnGoods(const GoodsInVc &receipt, const m4val &posted);
