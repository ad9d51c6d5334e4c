// A contract has the same rows invoiced again and again, period by period.
//
// Its periods follow each other from its start date. Each has its invoice date, so many days before it begins or after it
// ends, and belongs to the run whose period holds that date. LastInvDate tells how far the contract has come.
#pragma once

#include "modules/sales/invoiceparts.h"
#include "registers/ContractVc.h"
#include "registers/RcVc.h"

#include <functional>
#include <map>

struct ContractPeriod {
  tLongDate first, last, invoiceDate;
};
// Those that are not invoiced yet and have their invoice dates between the two days.
std::vector<ContractPeriod> DuePeriods(const ContractVc &contract, const tLongDate &from, const tLongDate &to);

// By the numbers, customers and class of the specification.
bool IsContractAsked(const ContractVc &contract, const RcVc &spec);
bool HasItem(const ContractVc &contract, std::string_view item); // every contract has the empty one

struct ContractInvoice : CollectiveInvoice {
  std::map<std::int32_t, tLongDate> invoicedUpTo; // by contract: what LastInvDate is once the invoice is stored
};

// Whoever stores the invoices must leave out a contract that is being edited: its window would put LastInvDate back.
enum class EditedContracts { taken, leftOut };

bool HasPeriodToInvoice(const RcVc &spec); // it needs a last day; else the run fails
// Hands over the invoices that the run comes to, one after the other, until `take` answers false. Nothing is stored.
void MakeContractInvoices(const RcVc &spec, EditedContracts edited, const std::function<bool(ContractInvoice &)> &take);

// ---- the runs ---------------------------------------------------------------------------------------------------------

void InvoiceContracts(const RcVc &spec);
void UpdateContracts(const RcVc &spec);
void ExportContractAddresses(const RcVc &spec);
