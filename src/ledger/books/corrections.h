// A stored ledger transaction is not changed but corrected. The user adds a date row with his name and the day, strikes
// out the wrong rows, and adds the right ones below. The date of the transaction can only be changed with such a date
// row, too. Transactions on days that the company keeps open are changed directly.
#pragma once

#include "database/records/fieldref.h"
#include "registers/TransactionVc.h"

// Whether the field of a stored transaction cannot simply be changed. The date can be changed together with a date row,
// the accounts and amounts of stored rows never.
bool IsFixedOnceStored(const TransactionVc &transaction, FieldRef field);

// Returns 0, or -1 after it has shown a message.
int CheckCorrection(const TransactionVc &transaction, const TransactionVc &stored);
