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

} // namespace

std::span<const RegisterRules> ContractRules() {
  static const RegisterRules rules[] = {
      Rules<ContractVc>{.defaults = BeginContract, .resetDuplicate = BeginWithoutHistory},
  };
  return rules;
}
