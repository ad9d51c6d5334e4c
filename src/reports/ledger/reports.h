// The reports of the ledger.
#pragma once

#include "registers/RcVc.h"

void TrialBalance(RcVc &spec);
