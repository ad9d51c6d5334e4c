// Amounts of a voucher in two currencies, while somebody types it.
#pragma once

#include "registers/TransactionVc.h"
#include "windows/window/events.h"

// What the rate has made of an amount in currency follows both of them, and the rate the day of the voucher. An amount that
// was typed stays, also when it was typed first. Rows that are stored stay as they are.
void FollowRates(Window window, const TransactionVc &before, FieldRef field);
