// Money of customers that nobody has set off yet: what they have paid too much or on account, and what was credited without an
// invoice.
#pragma once

#include "core/date.h"
#include "registers/ReceiptVc.h"

#include <vector>

// How much of what a customer should have paid by now is here already.
enum class MoneyHere { none, some, all };
MoneyHere MoneyForOverdue(std::string_view customer);

// A receipt that brings no money, but takes it from an invoice or an account to where it belongs.
bool OnlyMovesMoney(const ReceiptVc &receipt);
// When the money in its rows came, or a credit note set it free. Those of other receipts are paid on their day.
std::vector<tLongDate> DaysOfMoney(const ReceiptVc &receipt);
