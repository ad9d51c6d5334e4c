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
// For each row of the receipt, the date on which the company received the amount. If the receipt moves an earlier
// payment, this is the date of that payment. Otherwise, it is the date of the receipt.
std::vector<tLongDate> DaysOfMoney(const ReceiptVc &receipt);
