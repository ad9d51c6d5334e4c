#include "ledger/door.h"

void JoinLedger() {
  AddRules(AccountRules());
  AddRules(TransactionRules());
  AddRules(AmountTextRules()); // before the rules that read these texts
  AddRules(AmountTextSettings());
  AddRules(AutoTransactionRules());
  AddRules(BudgetRules());
  AddRules(LedgerSetupRules());
  AddRules(PostingCodeRules());
  AddRules(CodeRules());
  AddRules(UserRules());
  AddRules(RowRecipeRules()); // before the rules of the documents, which cost and check the components
  AddRules(CountedAnewRules());
  AddRules(CountedAnewSettings());
  AddRules(LedgerSettingsRules());
  AddActions(TransactionActions());
  AddActions(BookingActions());
  AddWindowRules(EntryWindowRules());
  AddWindowRules(PickWindowRules());
  AddWindowRules(SessionWindowRules());
  AddWindowRules(TransactionWindowRules());
  AddWindowRules(BudgetWindowRules());
  AddWindowRules(SettingsWindowRules());
  AddWorks(BudgetWorks());
  maintenances.add(BudgetMaintenances());
  maintenances.add(PostingMaintenances());
  maintenances.add(ClearingMaintenances());
  AddRecordCommands(LedgerCommands());
  AddRequests(LoginRequests());
  AddRequests(BusinessRequests());
  AddRequests(PriceRequests());
  AddRequests(RateRequests());
  AddRequests(PickListRequests());
  AddRequests(WorkRequests());
  AddRequests(ActionRequests());
}
