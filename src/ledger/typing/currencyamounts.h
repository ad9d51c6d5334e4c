// Amounts in two currencies in a ledger transaction, while the user types it.
#pragma once

#include "registers/TransactionVc.h"
#include "windows/window/events.h"

// When the user changes an amount or the exchange rate, the converted amount is calculated anew. When he changes the
// date, the row gets the exchange rate of that day. Amounts that he has typed stay, and so do rows that are stored
// already.
void FollowRates(Window window, const TransactionVc &before, FieldRef field);
