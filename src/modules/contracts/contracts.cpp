// Contracts.
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/newrecords.h"
#include "modules/contracts/tables.h"
#include "registers/ContractVc.h"

namespace {

void BeginWithoutHistory(ContractVc &contract) {
  contract.TransDate = Today();
  contract.Closed = 0;
  contract.OurContact = CurrentSession().documentCode;
  TakeNumberAway(contract);
}

void BeginContract(ContractVc &contract) {
  BlankAmounts(contract);
  contract.Active = 1;
  contract.InclVAT = Settings<SalesAccBlock>().InclVAT;
  BeginWithoutHistory(contract);
}

ActionResult Close(ContractVc &contract, Recid) {
  return std::exchange(contract.Closed, 1) ? ActionResult::done : ActionResult::changed;
}

} // namespace

std::span<const RegisterRules> ContractRules() {
  static const RegisterRules rules[] = {
      Rules<ContractVc>{.defaults = BeginContract, .resetDuplicate = BeginWithoutHistory},
  };
  return rules;
}

std::span<const RecordAction> ContractActions() {
  static const RecordAction actions[] = {Action<ContractVc>{.number = RecordActions::closeContract, .run = Close}};
  return actions;
}
