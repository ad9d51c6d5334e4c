// The reports of the ledger.
#pragma once

#include "registers/RcVc.h"

void GeneralLedger(RcVc &spec);
void TrialBalance(RcVc &spec);
