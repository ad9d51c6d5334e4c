// What files for the bank have paid of a slip. A corrected one is paid the difference, also when it was deleted and made
// anew: what was paid goes over to the next slip for the same person, pay period and run.
#pragma once

#include "registers/PaySlipVc.h"

m4val PaidByFiles(const PaySlipVc &slip);
void SetPaidByFiles(PaySlipVc &slip, const m4val &paid);

// As rules of a slip that is deleted, a new one, and one that is changed.
void RememberPayment(const PaySlipVc &slip);
void TakeOverPayment(PaySlipVc &slip);
void KeepPayment(PaySlipVc &slip, const PaySlipVc &stored);
