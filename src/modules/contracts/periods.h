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

// Whether StartDate or the length of a period is missing. No job invoices such a contract.
bool HasNoPeriods(const ContractVc &contract);
bool EndsBeforeStart(const ContractVc &contract);

// The periods that are still to be invoiced, with an invoice date up to `to`. Periods in a pause are left out.
std::vector<ContractPeriod> OpenPeriods(const ContractVc &contract, const tLongDate &to);

// When the user has moved StartDate: the periods before the new StartDate that have begun or are due, but were not
// invoiced. No job will invoice them any more. Periods in a pause are left out.
std::vector<ContractPeriod> PeriodsLeftBehind(const ContractVc &contract, const ContractVc &stored);
// For a contract that is not active any more: the periods from before its end that are not invoiced yet, with an
// invoice date between `from` and `to`.
std::vector<ContractPeriod> OwedAtItsEnd(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// The periods that a job from `from` to `to` invoices. A contract that was invoiced before continues after LastInvDate.
// A contract that was never invoiced begins at `from`, as its earlier periods may have been invoiced in another
// program.
std::vector<ContractPeriod> DuePeriods(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// Part of the check when a stored contract is changed. If its periods or their invoice dates change, adjusts
// LastInvDate so that invoiced periods stay invoiced, unless the user has typed a new LastInvDate. Refuses the change
// if no new period begins on the day after the last invoiced one. Also begins a pause when the contract is set to
// inactive, and ends it when the contract is active again.
int MoveInvoicedUntil(ContractVc &contract, const ContractVc &stored);
