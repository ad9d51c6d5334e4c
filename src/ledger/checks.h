// What the checks of ledger records share. They answer as a check does: 0, or -1 when the user has been told what is wrong.
#pragma once

#include "ledger/entries.h"

// Rows are on accounts that exist and may be used, with objects that they may have, and have an amount.
int CheckRows(const TransactionVc &transaction, const TransactionVc *stored);
int CheckRows(const SimulationVc &simulation, const SimulationVc *stored);
int CheckRows(const AccAmountVc &amounts, const AccAmountVc *stored);
int CheckRows(const PaySlipVc &slip, const PaySlipVc *stored);

int CheckBalance(const TransactionVc &transaction);
int CheckBalance(const SimulationVc &simulation);
int CheckBalance(const PaySlipVc &slip);

// Kept by the invoices and payments of a sub-ledger, which may have closed it to everybody else.
bool IsControlAccount(std::string_view account);
