/*
 * Opens the company that a user chooses, or makes one by importing a text file of defaults into a
 * new database. The dialog closes the current company first, and then judges success by whether a
 * database is open, since giving up at the login leaves none. After a failure it gives the reason
 * and asks for a file again.
 */
#include "exchange/company.h"

#include "core/files.h"
#include "core/services.h"
#include "database/engine/damage.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "exchange/backup/backup.h"
#include "exchange/import/import.h"
#include "messages/Common.h"
#include "messages/Program.h"
#include "registers/InvoiceVc.h"
#include "registers/TransactionVc.h"
#include "texts/Opening.h"
#include "windows/frame/startup.h"

static constexpr std::string_view defaults = "DEFAULT.TXT";

void TellWhyNotOpen(std::string_view name, int result) {
  switch (result) {
  case 0: break; // the user gave up at the login
  case InUseElsewhere: ShowLangMessage(msg::DatabaseInUse); break;
  case OtherVersion: ShowLangMessage(msg::DatabaseOfOtherVersion); break;
  case IsReadOnly: ShowErrorMessage(msg::DatabaseIsReadOnly, name); break;
  case IsCut: ShowErrorMessage(msg::DatabaseIsCut, name); break;
  default: ShowErrorMessage(msg::CannotFindOrOpen, name);
  }
}

bool MakeCompany(const std::filesystem::path &file, const std::function<void()> &restore) {
  const auto fill = [] {
    currentRun = {}; // selects the general import of text files, which has the number 0
    if (!ImportTextFile(desktop->machine.localPath(defaults))) FailRun(msg::CannotFindOrOpen, defaults);
  };
  return CreateDatabase(file, fill, restore);
}

// Also returns false if the user gives up at the login, although the file has been made by then.
bool CreateDatabaseWithDefaults(const std::filesystem::path &file) {
  if (!CloseAllWindowsAndDb() || !MakeCompany(file)) return false;
  LetUserLogIn();
  return DatabaseIsOpen();
}

bool EmptyNewCompany() {
  if (!IsUntouched()) return false;
  ForEachOfBackup(
      [](BlockNumber number) {
        // Fixed blocks keep their contents; the others are stored empty.
        if (!FindBlockDesc(number)->fixed()) StoreBlockHandle(number, {});
      },
      DeleteAllRecords);
  return true;
}

// One invoice is enough, even if there are no transactions yet.
bool HasBegun() { return CountRecords(TransactionVc::number) > 0 || CountRecords(InvoiceVc::number) > 0; }

static bool WantsNewCompany(std::string_view name) {
  return M4AskYesNoCancel(GetLangText(texts::Opening::MakeNewCompany).str() + std::string(name)) == desk::Answer::yes;
}

bool OpenDatabaseDialog() {
  while (const auto name = IsQuitting() ? ChosenFile() : ChooseDatabaseFile()) {
    if (name->empty()) return false;
    const std::filesystem::path file = desktop->machine.localPath(*name);
    std::error_code error;
    // With `error`, this does not throw: a path that cannot be checked counts as missing, and the
    // user is asked about a new company.
    const bool isThere = std::filesystem::exists(file, error);
    if (!isThere && !WantsNewCompany(*name)) continue; // asks, as the user may have mistyped the name
    // Up to here the current company has stayed open, so a mistyped name costs nothing. If it
    // cannot be closed, the dialog ends without opening another.
    if (!CloseAllWindowsAndDb()) return false;
    isThere ? void(OpenDatabase(file)) : void(CreateDatabaseWithDefaults(file));
    if (DatabaseIsOpen()) return true;
    TellWhyNotOpen(*name, LastOpenResult());
  }
  return false;
}
