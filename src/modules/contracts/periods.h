// The periods of a contract. They follow each other from StartDate on. If they are counted in months, all begin on the
// same day of the month. The invoice date of a period is InvOffset days before it begins or, with InvAfter, after it
// ends. Periods with an invoice date up to LastInvDate have been invoiced.
#pragma once

#include "database/records/rules.h"
#include "registers/ContractVc.h"

#include <vector>

struct ContractPeriod {
  tLongDate first, last, invoiceDate;
};

// Whether StartDate or the length of a period is missing. Such a contract is never invoiced.
bool HasNoPeriods(const ContractVc &contract);
bool EndsBeforeStart(const ContractVc &contract);

// The periods that are still to be invoiced, with an invoice date up to `to`. Periods in a pause are left out.
std::vector<ContractPeriod> OpenPeriods(const ContractVc &contract, const tLongDate &to);

// For a warning when the user moves StartDate to a later day. Returns the earlier periods that have begun or are due,
// but were not invoiced, and now never will be.
std::vector<ContractPeriod> PeriodsLeftBehind(const ContractVc &contract, const ContractVc &stored);
// For a contract that is not active any more: the periods from before its end that are not invoiced yet, with an
// invoice date between `from` and `to`.
std::vector<ContractPeriod> OwedAtItsEnd(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// The periods that a job for the dates `from` to `to` will invoice. They continue after LastInvDate or, if the contract
// was never invoiced, begin at `from`.
std::vector<ContractPeriod> DuePeriods(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// Called when a user changes a stored contract. Adapts LastInvDate if the periods have changed, or if the contract was
// not active for a time. A LastInvDate that the user has typed stays. Returns 0 or an error.
int MoveInvoicedUntil(ContractVc &contract, const ContractVc &stored);
