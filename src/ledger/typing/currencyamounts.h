// Amounts in two currencies in a ledger transaction, while the user types it.
#pragma once

#include "registers/TransactionVc.h"
#include "windows/window/events.h"

// Called when the user has changed a field, such as an amount or the exchange rate. Calculates converted amounts again,
// except those that he has typed. If he has changed the date, the rows get the exchange rate of that day, unless he has
// typed a rate.
void FollowRates(Window window, const TransactionVc &before, FieldRef field);
