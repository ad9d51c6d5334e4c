// What the program does when a company has been opened.
#include "blocks/CompanyBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/FormatsBlock.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "ledger/books/transactions.h"
#include "ledger/users/login.h"
#include "registers/TransactionVc.h"

#include <ranges>

namespace {

// Remembers the dates of the last transaction that was typed into the ledger, not posted from a document. It is in the
// latest fiscal year that has such transactions.
void RememberLastTransaction() {
  for (const auto &year : SettingsRows<FiscalYearsBlock>() | std::views::reverse)
    if (const auto last = FindLast(TransactionVc::By::Number, year.YearHandle)) {
      lastTransactionDate = last->TransDate;
      RememberRegistration(last->RegDate);
      return;
    }
}

} // namespace

bool InitOnDatabaseOpen() {
  Settings<FormatsBlock>(); // reading these settings makes them take effect
  M4SetToday();
  DefaultEntryDate = CurrentDate;
  lastTransactionDate = {};
  if (!IsClient()) {
    AdministratorHash();
    RememberLastTransaction();
  }
  RefreshDesktop();
  return true;
}
