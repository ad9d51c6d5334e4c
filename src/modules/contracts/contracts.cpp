// Business rules and record actions of contracts.
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "modules/contracts/door.h"
#include "modules/contracts/periods.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/saleschecks.h"
#include "registers/ContractVc.h"

namespace {

void BeginWithoutHistory(ContractVc &contract) {
  contract.TransDate = Today();
  contract.Closed = 0;
  contract.LastInvDate = contract.PausedFrom = contract.PausedUntil = {};
  contract.OurContact = CurrentSession().documentCode;
  TakeNumberAway(contract);
}

void BeginContract(ContractVc &contract) {
  BlankAmounts(contract);
  contract.Active = 1;
  contract.InclVAT = Settings<SalesAccBlock>().InclVAT;
  BeginWithoutHistory(contract);
}

// Refuses two objects (such as cost centres) of the same type, as the invoicing job would stop at such a contract.
int MayBeInvoicedWithItsObjects(const ContractVc &contract, int place) {
  const ContractVc::Row &row = RowsOf(contract)[place];
  if (contract.Closed || row.Sum.isZero() || row.Objects.empty()) return 0;
  if (!CheckObjectTypes(contract.Objects, BroughtBy<CustVc>(contract.CustCode)))
    return SetFieldError(0, &ContractVc::Objects);
  if (CheckObjectTypes(row.Objects, BroughtBy<ItemVc>(row.ArtCode))) return 0;
  return SetCellError<ContractVc>(0, place, &ContractVc::Row::Objects);
}

// A contract that ends before it starts is refused, as no period would ever be due. Only new or changed dates are
// checked: an imported contract with such dates can still be stored when something else is corrected.
bool EndsBeforeStartNow(const ContractVc &contract, const ContractVc *stored) {
  const bool isNew = !stored || stored->StartDate != contract.StartDate || stored->EndDate != contract.EndDate;
  return isNew && EndsBeforeStart(contract);
}

int ValidateContract(ContractVc &contract, const ContractVc *stored, Occasion) {
  WorkOutSums(contract);
  if (const int error = CheckNumberAndDate(contract, stored)) return error;
  if (const int error = CheckCustomer(contract)) return error;
  if (EndsBeforeStartNow(contract, stored)) return SetFieldError(msg::StartAfterEnd, &ContractVc::EndDate);
  if (const int error = stored ? MoveInvoicedUntil(contract, *stored) : 0) return error;
  return CheckItemRows(contract, AccountHasVatCode<ContractVc>, ItemExists<ContractVc>, SumHasVatCode<ContractVc>,
                       MayBeInvoicedWithItsObjects);
}

void KeepPause(const ContractVc &stored, ContractVc &contract) {
  Keep(stored, contract, &ContractVc::PausedFrom, &ContractVc::PausedUntil);
}

ActionResult Close(ContractVc &contract, Recid) {
  return std::exchange(contract.Closed, 1) ? ActionResult::done : ActionResult::changed;
}

} // namespace

std::span<const RegisterRules> ContractRules() {
  static const RegisterRules rules[] = {
      Rules<ContractVc>{
          .validate = ValidateContract,
          .keep = KeepPause,
          .mayDelete = [](const ContractVc &contract, bool show) { return MayDeleteUnless(contract.Closed, show); },
          .defaults = BeginContract,
          .resetDuplicate = BeginWithoutHistory,
      },
  };
  return rules;
}

std::span<const RecordAction> ContractActions() {
  static const RecordAction actions[] = {Action<ContractVc>{.number = RecordActions::lockContract, .run = Close}};
  return actions;
}
