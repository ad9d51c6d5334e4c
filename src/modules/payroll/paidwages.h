// How much of a pay slip was paid by files for the bank. When a slip is corrected later, only the difference is paid.
// That also holds if the slip was deleted and made again: the amount that was paid is passed on to the next slip for
// the same employee, pay period and pay run.
#pragma once

#include "registers/PaySlipVc.h"

m4val PaidByFiles(const PaySlipVc &slip);
void SetPaidByFiles(PaySlipVc &slip, const m4val &paid);

// When a slip is deleted, stores how much of it was already paid.
void RememberPayment(const PaySlipVc &slip);
// If a new slip replaces a deleted one, stores in it how much was already paid.
void TakeOverPayment(PaySlipVc &slip);
// When a slip is changed, keeps the amount that was already paid.
void KeepPayment(PaySlipVc &slip, const PaySlipVc &stored);
