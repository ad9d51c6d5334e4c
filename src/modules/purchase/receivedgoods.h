// Goods that have come wait on an account of their own for the invoice of their supplier ("Goods received, not yet invoiced").
//
// In a currency they come at the rate of the goods receipt, and are invoiced at another one. What was paid for them is not
// owed any more, so nothing of them may stay on that account: the difference is one of exchange rates.
#pragma once

#include "registers/PurchInvVc.h"

// By how much the rows of the invoice take more from that account than the goods of its order have put there. Nothing in home
// currency, nor for an invoice that has no order with goods receipts. A credit note gives back what its invoice has taken, and
// has its difference above zero when it gives too much.
m4val DifferenceOnGoods(const PurchInvVc &invoice);
