// Goods that have come wait on an account of their own for the invoice of their supplier ("Goods received, not yet invoiced").
// An invoice that comes first waits there for its goods.
//
// In a currency the two have different rates. What was paid for the goods is not owed any more, so nothing of them may stay on
// that account: whichever comes last has the difference, which is one of exchange rates. What is sent back and credited
// leaves in the same way.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/PurchInvVc.h"

// By how much the rows of the invoice take more from that account than the goods of its order have put there. Nothing in home
// currency, nor for an invoice without an order. A credit note gives back what its invoice has taken, and has its difference
// above zero when it gives too much.
m4val DifferenceOnGoods(const PurchInvVc &invoice);
// By how much a receipt, which puts that much there, puts more than the invoices have taken that came before it.
m4val DifferenceOnGoods(const GoodsInVc &receipt, const m4val &posted);
