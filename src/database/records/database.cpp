#include "database/records/database.h"

#include "core/needs.h"
#include "core/services.h"
#include "database/records/blocks.h"
#include "database/records/layouts.h"
#include "database/records/locks.h"
#include "database/records/needs.h"
#include "database/records/route.h"
#include "texts/Log.h"

DatabaseSpace databaseSpace;

namespace {
bool open = false;
int lastOpenResult = 0;
std::filesystem::path folder = ".";
std::optional<std::uint32_t> storesWhenMade; // of the open database, when it was made here
} // namespace

bool DatabaseIsOpen() { return open; }
int LastOpenResult() { return lastOpenResult; }
std::filesystem::path DatabaseFolder() { return folder; }

void LetUserLogIn() {
  if (runMode == RunMode::server)
    EnterServerModule();
  else if (!LoginDialog())
    CloseAllWindowsAndDb();
  RefreshServerInfo();
}

static bool OpenFile(const std::filesystem::path &file) {
  open = false; // the engine has one file at a time
  storesWhenMade.reset();
  folder = file.has_parent_path() ? file.parent_path() : ".";
  lastOpenResult = D4OpenDatabase(file);
  return lastOpenResult == 0;
}

void OpenDatabase(const std::filesystem::path &file) {
  lastOpenResult = 0;
  if ((IsClient() || OpenFile(file)) && InitDatabaseSession()) LetUserLogIn();
}

bool CreateDatabase(const std::filesystem::path &file, const std::function<void()> &fill) {
  std::error_code error;
  lastOpenResult = std::filesystem::exists(file, error) || error ? CannotOpen : D4CreateDatabase(file);
  if (lastOpenResult != 0 || !OpenFile(file) || !InitDatabaseSession()) return false;
  fill();
  storesWhenMade = storeCount;
  return true;
}

bool IsUntouched() { return open && storesWhenMade == storeCount; }

bool OpenDefaultDatabase() {
  if (IsClient()) {
    if (IsSmallEdition() || !ConnectToServer()) runMode = RunMode::local;
  } else {
    OpenDatabaseDialog();
  }
  return open;
}

bool InitDatabaseSession() {
  if (!IsClient()) {
    const int result = FollowDescriptions();
    lastOpenResult = result == BrokenOff ? 0 : result;
    if (result != 0) D4CloseDatabase();
    if (result != 0) return open = false;
  }
  open = true;
  ForgetBlocks();
  ReleaseAllLocks();
  if (InitOnDatabaseOpen()) return true;
  if (!IsClient()) D4CloseDatabase();
  return open = false;
}

bool CloseAllWindowsAndDb() {
  const bool closed = AskAllWindowsToClose();
  if (IsClient()) { // the server goes on, so nothing can stay open here
    if (open) EndRemoteSession();
    CloseAllWindows();
  } else {
    if (!closed) return false;
    if (open) {
      DropClients();
      StoreRememberedBlocks();
      M4Log(texts::Log::ClosedDatabase);
      D4CloseDatabase();
    }
  }
  open = false;
  return true;
}

void SetFastWriteMode() {
  if (!IsClient() && open) D4SetSafeMode(false);
}
bool SetSafeWriteMode() { return IsClient() || !open || D4SetSafeMode(true); }

void RefreshServerInfo() {
  if (open) databaseSpace = Route().space();
}
