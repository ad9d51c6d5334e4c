// What the contract window asks the user before it stores.
#include "classes/contracts.h"
#include "ledger/money/overpayments.h"
#include "modules/contracts/door.h"
#include "modules/contracts/periods.h"
#include "texts/ContractInvoicing.h"
#include "windows/records/records.h"

namespace {

// Asks the user before a contract is renewed by a new StartDate while earlier periods still have to be invoiced. No job
// would invoice these periods any more.
bool MayStoreContract(Window window, ContractVc &contract) {
  const ContractVc &stored = Loaded<ContractVc>(window);
  if (!StoredRecordId(window) || contract.StartDate == stored.StartDate || stored.Total.isZero()) return true;
  const auto left = PeriodsLeftBehind(contract, stored);
  if (left.empty()) return true;
  // The message names the days that would never be invoiced. They end before the new StartDate.
  const tLongDate last = std::min(left.back().last, DateAddDays(contract.StartDate, -1));
  const std::string days = DateToText(left.front().first).str() + " - " + DateToText(last).str();
  return StoreAllTheSame(texts::ContractInvoicing::NotInvoicedAnyMore, days);
}

} // namespace

std::span<const WindowRules> ContractWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ContractVc>{.windowClass = ContractClass, .mayStore = MayStoreContract},
  };
  return rules;
}
