// A ledger transaction that is stored is not changed but corrected: a date row tells who does it and when, rows that are
// wrong are struck out, and right ones follow below. Only then may its date change, too. Days that the company keeps open are
// changed in place.
#pragma once

#include "database/records/fieldref.h"
#include "registers/TransactionVc.h"

// Without any correction, and in its rows also with one.
bool IsFixedOnceStored(const TransactionVc &transaction, FieldRef field);

// The answer is that of a check: 0, or -1 when the user has been told what may not be changed.
int CheckCorrection(const TransactionVc &transaction, const TransactionVc &stored);
