// A stored ledger transaction is corrected, not changed, unless the settings leave its date open for changes. To
// correct it, the user adds a date row with his name and the day, strikes out the wrong rows, and adds the right ones
// below.
#pragma once

#include "database/records/fieldref.h"
#include "registers/TransactionVc.h"

// Whether the user can no longer edit this field of a stored transaction.
bool IsFixedOnceStored(const TransactionVc &transaction, FieldRef field);

// Returns 0, or -1 after it has shown a message.
int CheckCorrection(const TransactionVc &transaction, const TransactionVc &stored);
