// Invoicing of contracts. Each period of a contract (periods.h) is invoiced with the same rows. The job takes the
// periods with an invoice date between its first and last day, and earlier periods that were not invoiced yet.
#pragma once

#include "core/namelist.h"
#include "modules/contracts/periods.h"
#include "modules/sales/invoiceparts.h"
#include "registers/RcVc.h"

#include <functional>
#include <map>

// What the user chose for an invoicing job, with facts that are looked up before the job changes any contract.
//
// Contracts that are invoiced after their period are usually due on the last day of a month, and the job for them runs
// in the next month. So a job that begins on the first of the current month also takes the invoice dates of last month,
// unless that month is locked or outside the fiscal years. Otherwise VAT and income would be posted a month late.
struct ContractRun : RcVc {
  explicit ContractRun(const RcVc &spec);
  tLongDate firstDayFor(const ContractVc &contract) const; // the first invoice date that the job includes

  tLongDate firstOpenDay;         // the first day of the job, or of last month if that is included
  bool hasInvoicedBefore = false; // the company had invoiced a contract in this program before the first day of the job
};

// Whether the user chose the contract for the job, by its number, customer and class.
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

// Proposes today as the last day of the job, as later periods are not due yet.
void ProposeUntilToday(RcVc &spec);
bool HasPeriodToInvoice(const RcVc &spec); // false, with an error message, if the last day is missing or too early
// Passes each invoice of the job to `take`, until `take` returns false. Stores nothing. A caller that stores the
// invoices has to pass `edited`. Contracts that a user is editing are then left out and added to `edited`: their window
// would overwrite the new LastInvDate with the old one.
void MakeContractInvoices(const RcVc &spec, const std::function<bool(ContractInvoice &)> &take,
                          NameList *edited = nullptr);

// A list of contracts for the message at the end of the job, each with the periods that the message is about.
class NamedContracts {
public:
  void add(std::int32_t contract, const ContractPeriod &period = {});

  NameList names() const;
  void log(int text) const; // logs all contracts; a message has only room for some

private:
  // By contract number. Each range goes from the first day of its first period to the last day of its last one.
  std::map<std::int32_t, ContractPeriod> periods_;
};
struct ContractsLeftOut {
  NamedContracts beforeFirstDay;              // due before the job's first day, and no invoice was made so far
  NamedContracts withoutPeriods, endedBefore; // cannot be invoiced: no length of a period, or an end before the start
  NamedContracts owedAtTheEnd;                // not active any more, but with periods that are due
};
ContractsLeftOut FindContractsLeftOut(const RcVc &spec);
// Shows the message at the end of the job. It also names the periods in `invoiced`: they were due before the first day
// of the job, so the user may not expect them.
void TellOfContracts(const NamedContracts &invoiced, const ContractsLeftOut &leftOut,
                     const NameList &edited = NameList());

// ---- the jobs ---------------------------------------------------------------------------------------------------------

void InvoiceContracts(const RcVc &spec);
void UpdateContracts(const RcVc &spec);
void ExportContractAddresses(const RcVc &spec);
