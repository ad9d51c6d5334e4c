// Declares the reports on contracts, and JoinContractReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinContractReports();

void ContractList(const RcVc &spec);
void ContractInvoicingPreview(const RcVc &spec);
