// Amounts in two currencies in a ledger transaction, while the user types it.
#pragma once

#include "registers/TransactionVc.h"
#include "windows/window/events.h"

// An amount that was converted is calculated anew when the other amount or the rate changes, and the rate when the date
// changes. Amounts that the user has typed stay, and so do rows that are stored already.
void FollowRates(Window window, const TransactionVc &before, FieldRef field);
