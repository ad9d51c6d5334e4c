// What a person is paid. Every element of the pay is a debit on one account and a credit on another, so a slip balances.
#pragma once

#include "blocks/PayPeriodBlock.h"
#include "database/records/records.h"
#include "ledger/records/periods.h"
#include "registers/PaySlipVc.h"
#include "registers/PersonVc.h"

#include <vector>

// The period that slips of a pay run and day are for, unless the user says otherwise. Without dates the company has none.
PayPeriodBlock PayPeriodFor(std::string_view run, const tLongDate &payDay);
DateRange PeriodOf(const PaySlipVc &slip); // its pay day when it knows none

// The rows of a slip: the base pay in the ordinary run, which has no code; the person's rows of that run and of the pay
// period; and the taxes and charges that brackets put on them. False: an element lacks its pay type, its bracket or an
// account, so somebody would get a wrong amount.
bool ComputePaySlipRows(const PersonVc &person, std::string_view run, const PayPeriodBlock &period, PaySlipVc &slip);

// He has base pay in the pay matrix, and gets none.
bool LacksPayType(const PersonVc &person);
// The other way round.
bool LacksPlaceInMatrix(const PersonVc &person);

// Debit above 0. With `merge` it joins a row of the same account and objects.
void AddPaySlipRow(PaySlipVc &slip, std::string_view account, std::string_view objects, const m4val &amount,
                   bool merge);

// Slips from before they had their run tell it by the beginning of their text.
bool IsOfPayRun(const PaySlipVc &slip, const PersonVc &person, std::string_view run);

// What a slip credits on one of the accounts from which wages are paid.
struct PaidOut {
  Str<10> account;
  Str<60> name;
  m4val amount;
};
std::vector<PaidOut> PaidOutAmounts(const PaySlipVc &slip); // in the order of the settings; only accounts that it uses
m4val PaidOutSum(const PaySlipVc &slip);
