// Money of customers that is not set off against invoices yet: what they have paid too much or on account, and credit
// notes without an invoice.
#pragma once

#include "core/date.h"
#include "registers/ReceiptVc.h"

#include <vector>

// How much of a customer's overdue invoices is covered by money that the company already has from him.
enum class MoneyHere { none, some, all };
MoneyHere MoneyForOverdue(std::string_view customer);

// Whether the receipt brings no new money, but only moves money from an invoice or an account to another.
bool OnlyMovesMoney(const ReceiptVc &receipt);
// For each row, the date on which its money came, or on which a credit note has set it free. If the receipt brings new
// money, that is the date of the receipt.
std::vector<tLongDate> DaysOfMoney(const ReceiptVc &receipt);
