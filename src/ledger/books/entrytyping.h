// Business rules for what happens while the user types a transaction, simulation or account amount: its account fills
// in the name, VAT code and currency, and an amount in one currency is converted into the other.
#pragma once

#include "database/records/rules.h"
#include "registers/AccAmountVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

RegisterRules TransactionTyping();
RegisterRules SimulationTyping();
RegisterRules AccountAmountsTyping();

// Fills in the name, VAT code and currency of the row's account, with the exchange rate of `date`. An unknown account
// only clears the text of the row.
void TakeAccount(TransactionVc::Row &row, const tLongDate &date);
void TakeAccount(SimulationVc::Row &row, const tLongDate &date);
void TakeAccount(AccAmountVc::Row &row, const tLongDate &date);
