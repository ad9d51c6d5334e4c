// What an employee is paid. Every element of the pay is a debit on one account and a credit on another, so a slip
// balances.
#pragma once

#include "blocks/PayPeriodBlock.h"
#include "database/records/records.h"
#include "ledger/records/periods.h"
#include "registers/PaySlipVc.h"
#include "registers/PersonVc.h"

#include <vector>

// The pay period to propose for a pay run and a pay day. Its dates are empty if the company has no pay periods.
PayPeriodBlock PayPeriodFor(std::string_view run, const tLongDate &payDay);
DateRange PeriodOf(const PaySlipVc &slip); // the pay day if the slip has no period

// Fills in the rows of a slip: all pay of the employee for this pay run and period, with taxes and charges. Returns
// false if a pay type, bracket or account does not exist.
bool ComputePaySlipRows(const PersonVc &person, std::string_view run, const PayPeriodBlock &period, PaySlipVc &slip);

// Whether the employee has an amount in the pay matrix (the table of base pay in the settings), but no pay type. He
// then gets no base pay.
bool LacksPayType(const PersonVc &person);
// Whether the employee has a pay type, but no row and column of the pay matrix. He then gets no base pay.
bool LacksPlaceInMatrix(const PersonVc &person);

// Adds a row, as a debit if `amount` is above 0. With `merge`, the amount is added to a row that has the
// same account and objects.
void AddPaySlipRow(PaySlipVc &slip, std::string_view account, std::string_view objects, const m4val &amount,
                   bool merge);

// Whether the slip belongs to the pay run. Older slips have no PayRun. Their text has the code of the pay run after the
// employee's name.
bool IsOfPayRun(const PaySlipVc &slip, const PersonVc &person, std::string_view run);

// The part of the wages that is paid from one account, such as a bank account.
struct PaidOut {
  Str<10> account;
  Str<60> name;
  m4val amount;
};
// How much of the wages on this slip is paid from each account, such as cash or a bank account.
std::vector<PaidOut> PaidOutAmounts(const PaySlipVc &slip);
m4val PaidOutSum(const PaySlipVc &slip);
