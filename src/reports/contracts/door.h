// The door of the reports of contracts, and the reports behind it.
#pragma once

#include "output/runs.h"

void JoinContractReports();

void ContractList(const RcVc &spec);
void ContractInvoicingPreview(const RcVc &spec);
