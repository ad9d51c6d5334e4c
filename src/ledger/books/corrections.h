// A stored ledger transaction is not changed but corrected. The user adds a date row with his name and the day, strikes
// out the wrong rows, and adds the right ones below. The date of the transaction can only be changed with such a date
// row, too. Transactions on days that the company keeps open are changed directly.
#pragma once

#include "database/records/fieldref.h"
#include "registers/TransactionVc.h"

// Whether users cannot change this field of a stored transaction directly. They can change the date if they add a row
// with their name and the day. The accounts and amounts of stored rows never change.
bool IsFixedOnceStored(const TransactionVc &transaction, FieldRef field);

// Returns 0, or -1 after it has shown a message.
int CheckCorrection(const TransactionVc &transaction, const TransactionVc &stored);
