// Money of customers that is not set off against invoices yet: what they have paid too much or on account, and credit
// notes without an invoice.
#pragma once

#include "core/date.h"
#include "registers/ReceiptVc.h"

#include <vector>

// How much of a customer's overdue invoices is covered by money that the company already has from him.
enum class MoneyHere { none, some, all };
MoneyHere MoneyForOverdue(std::string_view customer);

// Whether the amounts of the receipt add up to 0. Such a receipt brings no new money: it moves an earlier payment, such
// as from one invoice to another.
bool OnlyMovesMoney(const ReceiptVc &receipt);
// For each row, the date on which the customer has paid. If the receipt only assigns money that was received earlier to
// an invoice, this is the date on which that money was received.
std::vector<tLongDate> DaysOfMoney(const ReceiptVc &receipt);
