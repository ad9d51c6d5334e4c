// The periods of a contract. They follow each other from its first day, whose day of the month they keep. Each has its
// invoice date, so many days before it begins or after it ends. LastInvDate tells how far the contract has come: the periods
// with a date up to it are done.
#pragma once

#include "database/records/rules.h"
#include "registers/ContractVc.h"

#include <vector>

struct ContractPeriod {
  tLongDate first, last, invoiceDate;
};

// Then it has none, and is never invoiced.
bool HasNoPeriods(const ContractVc &contract);
bool EndsBeforeStart(const ContractVc &contract);

// Those that are not done and have their invoice dates up to that day.
std::vector<ContractPeriod> OpenPeriods(const ContractVc &contract, const tLongDate &to);

// Those that have begun, or are due, and lie before the first day that the contract has now: no run takes them any more.
// Nothing was served in a pause.
std::vector<ContractPeriod> PeriodsLeftBehind(const ContractVc &contract, const ContractVc &stored);
// What a contract that was ended still owes, of the periods that have their invoice dates in a run.
std::vector<ContractPeriod> OwedAtItsEnd(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// What a run from one day to the other invoices. A contract that was invoiced before goes on where it stands; another one
// begins with the run, since nobody knows who has invoiced what lies before.
std::vector<ContractPeriod> DuePeriods(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// For the check of a contract that was stored before. What is done stays done when its periods or their invoice dates
// change, which is refused when no period begins where the last invoiced one ends; and nobody pays for a period that lies
// wholly inside a pause. LastInvDate follows, unless it was typed.
int MoveInvoicedUntil(ContractVc &contract, const ContractVc &stored);
