// How much of a pay slip was paid by files for the bank. When a slip is corrected later, only the difference is paid.
// That also holds if the slip was deleted and made again: the amount that was paid is passed on to the next slip for
// the same employee, pay period and pay run.
#pragma once

#include "registers/PaySlipVc.h"

m4val PaidByFiles(const PaySlipVc &slip);
void SetPaidByFiles(PaySlipVc &slip, const m4val &paid);

// RememberPayment runs when a pay slip is deleted, TakeOverPayment when one is added, and KeepPayment when one is
// changed.
void RememberPayment(const PaySlipVc &slip);
void TakeOverPayment(PaySlipVc &slip);
void KeepPayment(PaySlipVc &slip, const PaySlipVc &stored);
