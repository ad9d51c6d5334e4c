// Business rules that fill in fields while the user types a transaction, simulation or account amount (AccAmountVc),
// such as the VAT code of an account.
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
