// Jobs that invoice contracts. Each contract is divided into periods (periods.h), such as months.
#pragma once

#include "core/namelist.h"
#include "modules/contracts/periods.h"
#include "modules/sales/invoiceparts.h"
#include "registers/RcVc.h"

#include <functional>
#include <map>

// What the user chose for an invoicing job, with facts that are looked up before the job changes any contract.
struct ContractRun : RcVc {
  explicit ContractRun(const RcVc &spec);
  tLongDate firstDayFor(const ContractVc &contract) const; // the first invoice date to include

  tLongDate firstOpenDay;         // sStartDate; in a job for this month, a month earlier while last month is open
  bool hasInvoicedBefore = false; // true if any contract was last invoiced before sStartDate
};

// Whether the contract fits the numbers, customers and class that the user chose for the job.
bool IsContractAsked(const ContractVc &contract, const RcVc &spec);
bool HasItem(const ContractVc &contract, std::string_view item); // true if `item` is empty

struct ContractInvoice : CollectiveInvoice {
  std::map<std::int32_t, std::vector<ContractPeriod>> periods; // by contract number
  // The periods are free: they count as invoiced, but there is no invoice.
  bool isGivenAway = false;

  // Whether `part` can be added to this invoice. Besides what CollectiveInvoice checks, the payment terms have to be
  // the same, and for goods also the stock location. The exchange rate may differ: the invoice uses its own.
  bool suits(InvoiceVc part) const;
};

// Shortens the period that is proposed to the user, so that it ends today.
void ProposeUntilToday(RcVc &spec);
bool HasPeriodToInvoice(const RcVc &spec); // whether the dates are valid; if not, shows an error message
// Makes the invoices, and calls `take` for each, until it returns false. `edited` is filled with the contracts that
// were skipped because a user is editing them. If it is null, none are skipped.
void MakeContractInvoices(const RcVc &spec, const std::function<bool(ContractInvoice &)> &take,
                          NameList *edited = nullptr);

// A list of contracts for the message at the end of the job, each with the periods that the message is about.
class NamedContracts {
public:
  void add(std::int32_t contract, const ContractPeriod &period = {});

  NameList names() const;
  void log(int text) const; // writes all contracts of the list to the log: a message only has room for some

private:
  // For each contract number, one range of dates that covers all periods of the contract in this list.
  std::map<std::int32_t, ContractPeriod> periods_;
};
struct ContractsLeftOut {
  // Contracts that were never invoiced, with the periods that were due before the job's start date.
  NamedContracts beforeFirstDay;
  // Contracts that cannot be invoiced: without a start date or a length of their periods, or with an end before the
  // start.
  NamedContracts withoutPeriods, endedBefore;
  // Contracts that are no longer active, with the periods that are still to be invoiced.
  NamedContracts owedAtTheEnd;
};
ContractsLeftOut FindContractsLeftOut(const RcVc &spec);
// Tells the user which earlier periods the job has also invoiced, and which contracts it has left out.
void TellOfContracts(const NamedContracts &invoiced, const ContractsLeftOut &leftOut,
                     const NameList &edited = NameList());

// ---- the jobs ---------------------------------------------------------------------------------------------------------

void InvoiceContracts(const RcVc &spec);
void UpdateContracts(const RcVc &spec);
void ExportContractAddresses(const RcVc &spec);
