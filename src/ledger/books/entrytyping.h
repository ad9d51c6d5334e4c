// What follows when a transaction, a simulation or account amounts are typed: an account brings its name, VAT code and
// currency, and amounts in two currencies follow each other.
#pragma once

#include "database/records/rules.h"
#include "registers/AccAmountVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

RegisterRules TransactionTyping();
RegisterRules SimulationTyping();
RegisterRules AccountAmountsTyping();

// The day tells the rate. An account that does not exist brings nothing.
void TakeAccount(TransactionVc::Row &row, const tLongDate &date);
void TakeAccount(SimulationVc::Row &row, const tLongDate &date);
void TakeAccount(AccAmountVc::Row &row, const tLongDate &date);
