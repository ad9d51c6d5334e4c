// The account "Goods received, not yet invoiced" (GoodsInAcc). A goods receipt credits the account, and the supplier's
// invoice debits it. Either of them may come first.
//
// In a foreign currency, the two have different exchange rates, which would leave a difference on the account. The
// later of the two documents also posts this difference, as an exchange gain or loss. The same holds for goods that are
// sent back and credited.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/PurchInvVc.h"

// The exchange difference of an invoice on GoodsInAcc, in home currency: how much more the invoice debits than the
// goods of its purchase order have credited. For a credit note, how much more it credits than its invoice has debited.
// 0 without a purchase order.
m4val DifferenceOnGoods(const PurchInvVc &invoice);
// How much more the goods receipt credits to GoodsInAcc than earlier invoices have debited. `posted` is the amount that
// the goods receipt credits.
m4val DifferenceOnGoods(const GoodsInVc &receipt, const m4val &posted);
