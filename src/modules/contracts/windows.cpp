// What the contract window asks the user before it stores.
#include "classes/contracts.h"
#include "ledger/money/overpayments.h"
#include "modules/contracts/door.h"
#include "modules/contracts/periods.h"
#include "texts/ContractInvoicing.h"
#include "windows/records/records.h"

namespace {

// To renew a contract, the user types a new StartDate. Periods before it that are still owed would never be invoiced.
bool MayStoreContract(Window window, ContractVc &contract) {
  const ContractVc &stored = Loaded<ContractVc>(window);
  if (!StoredRecordId(window) || contract.StartDate == stored.StartDate || stored.Total.isZero()) return true;
  const auto left = PeriodsLeftBehind(contract, stored);
  if (left.empty()) return true;
  // The periods of the renewed contract begin on the new StartDate.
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
