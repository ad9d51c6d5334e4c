// Money of customers that is not set off against invoices yet: what they have paid too much or on account, and credit
// notes without an invoice.
#pragma once

#include "core/date.h"
#include "registers/ReceiptVc.h"

#include <vector>

// How much of a customer's overdue invoices is covered by money that the company already has from him.
enum class MoneyHere { none, some, all };
MoneyHere MoneyForOverdue(std::string_view customer);

// Whether the receipt brings no new money, but only moves money from one invoice to another, or between an invoice and
// the customer's money on account.
bool OnlyMovesMoney(const ReceiptVc &receipt);
// For each row, the date since which the company has its money. If the receipt only moves money, that is the date of
// the earlier payment or credit note. If it brings new money, it is the date of the receipt.
std::vector<tLongDate> DaysOfMoney(const ReceiptVc &receipt);
