// What follows when a transaction, a simulation or account amounts are typed: an account brings its name, VAT code and
// currency, and amounts in two currencies follow each other.
#pragma once

#include "database/records/fieldref.h"
#include "registers/AccAmountVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

void TransactionTyped(TransactionVc &transaction, const TransactionVc &before, FieldRef field);
void SimulationTyped(SimulationVc &simulation, const SimulationVc &before, FieldRef field);
void AccountAmountsTyped(AccAmountVc &amounts, const AccAmountVc &before, FieldRef field);

// The day tells the rate. An account that does not exist brings nothing.
void TakeAccount(TransactionVc::Row &row, const tLongDate &date);
void TakeAccount(SimulationVc::Row &row, const tLongDate &date);
void TakeAccount(AccAmountVc::Row &row, const tLongDate &date);
