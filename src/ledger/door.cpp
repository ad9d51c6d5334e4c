#include "ledger/door.h"

void JoinLedger() {
  AddRules(AccountRules());
  AddRules(TransactionRules());
  // These rules put typed amounts into the format in which they are stored, so they run before the rules that read
  // them.
  AddRules(AmountTextRules());
  AddRules(AmountTextSettings());
  AddRules(AutoTransactionRules());
  AddRules(BudgetRules());
  AddRules(LedgerSetupRules());
  AddRules(PostingCodeRules());
  AddRules(CodeRules());
  AddRules(UserRules());
  // These rules add the recipe of an item to the rows of documents, so they run before the rules that need its
  // components.
  AddRules(RowRecipeRules());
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
