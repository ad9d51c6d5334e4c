// The account "Goods received, not yet invoiced" (GoodsInAcc). A goods receipt credits the account, and the supplier's
// invoice debits it. Either of them may come first.
//
// In a foreign currency, the two have different exchange rates, which would leave a difference on the account. The
// later of the two documents also posts this difference, as an exchange gain or loss. The same holds for goods that are
// sent back and credited.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/PurchInvVc.h"

// How much higher an invoice is than its goods receipt because the exchange rate has changed, in home currency. 0 if
// the goods have not come yet, or if the invoice has no purchase order.
m4val DifferenceOnGoods(const PurchInvVc &invoice);
// How much higher a goods receipt is than its invoice, if the invoice came first. `posted` is the amount of the goods
// receipt in home currency.
m4val DifferenceOnGoods(const GoodsInVc &receipt, const m4val &posted);
