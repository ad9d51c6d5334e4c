#include "ledger/door.h"

void JoinLedger() {
  AddRules(AccountRules());
  AddRules(TransactionRules());
  // AmountTextRules convert typed amounts to the format in which they are stored. They must run before the rules that
  // read these amounts.
  AddRules(AmountTextRules());
  AddRules(AmountTextSettings());
  AddRules(AutoTransactionRules());
  AddRules(BudgetRules());
  AddRules(LedgerSetupRules());
  AddRules(PostingCodeRules());
  AddRules(CodeRules());
  AddRules(UserRules());
  // RowRecipeRules add the recipe of an item to the rows of documents. They must run before the rules that need the
  // components of the recipe.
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
