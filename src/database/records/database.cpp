#include "database/records/database.h"

#include "core/needs.h"
#include "core/services.h"
#include "database/records/blocks.h"
#include "database/records/layouts.h"
#include "database/records/locks.h"
#include "database/records/needs.h"
#include "database/records/route.h"
#include "database/records/session.h"
#include "texts/Log.h"

#include <fcntl.h>
#include <unistd.h>

DatabaseSpace databaseSpace;

namespace {
bool isOpen = false;
int lastOpenResult = 0;
std::filesystem::path openFile;
// The value of `storeCount` just after this program had created the open database. As long as it is the same, nothing
// was stored in the new company. Empty if the database existed before.
std::optional<std::uint32_t> storesWhenMade;
} // namespace

bool DatabaseIsOpen() { return isOpen; }
int LastOpenResult() { return lastOpenResult; }
std::filesystem::path DatabasePath() { return openFile; }
std::filesystem::path DatabaseFolder() { return openFile.has_parent_path() ? openFile.parent_path() : "."; }

void LetUserLogIn() {
  if (runMode == RunMode::server)
    EnterServerModule();
  else if (!LoginDialog())
    CloseAllWindowsAndDb();
  RefreshServerInfo();
}

static bool OpenFile(const std::filesystem::path &file) {
  isOpen = false; // the engine closes the previous database
  storesWhenMade.reset();
  openFile = file;
  lastOpenResult = D4OpenDatabase(file);
  return lastOpenResult == 0;
}

void OpenDatabase(const std::filesystem::path &file) {
  lastOpenResult = 0;
  if ((IsClient() || OpenFile(file)) && InitDatabaseSession()) LetUserLogIn();
}

// Renames the file and syncs its folder, as the new name would not survive a power failure otherwise.
static bool Rename(const std::filesystem::path &file, const std::filesystem::path &name) {
  std::error_code error;
  std::filesystem::rename(file, name, error);
  const int folder = open(DatabaseFolder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder >= 0) fsync(folder), close(folder);
  return !error;
}

bool CreateDatabase(const std::filesystem::path &file, const std::function<void()> &fill,
                    const std::function<void()> &restore) {
  std::error_code error;
  // The file gets its real name only when it is complete, as the program may be killed before.
  const std::filesystem::path unfinished = std::filesystem::path(file) += ".new";
  lastOpenResult = std::filesystem::exists(file, error) || error ? CannotOpen : D4CreateDatabase(unfinished);
  if (lastOpenResult != 0 || !OpenFile(unfinished) || !InitDatabaseSession()) return false;
  fill();
  storesWhenMade = storeCount;
  if (restore) restore();
  if (Rename(unfinished, file)) return openFile = file, true;
  CloseAllWindowsAndDb();
  lastOpenResult = CannotOpen;
  return false;
}

bool IsUntouched() { return isOpen && storesWhenMade == storeCount; }

bool OpenDefaultDatabase() {
  if (IsClient()) {
    if (IsSmallEdition() || !ConnectToServer()) runMode = RunMode::local;
  } else {
    OpenDatabaseDialog();
  }
  return isOpen;
}

bool InitDatabaseSession() {
  if (!IsClient()) {
    const int result = FollowDescriptions();
    lastOpenResult = result == BrokenOff ? 0 : result;
    if (result != 0) D4CloseDatabase();
    if (result != 0) return isOpen = false;
  }
  isOpen = true;
  // A user who was logged in to the previous company is not logged in to this one.
  CurrentSession() = {.id = CurrentSession().id};
  ForgetBlocks();
  ReleaseAllLocks();
  if (InitOnDatabaseOpen()) return true;
  if (!IsClient()) D4CloseDatabase();
  return isOpen = false;
}

bool CloseAllWindowsAndDb() {
  const bool closed = AskAllWindowsToClose();
  if (IsClient()) { // the session ends in any case, so windows that refused to close are closed, too
    if (isOpen) EndRemoteSession();
    CloseAllWindows();
  } else {
    if (!closed) return false;
    if (isOpen) {
      DropClients();
      StoreRememberedBlocks();
      M4Log(texts::Log::ClosedDatabase);
      D4CloseDatabase();
    }
  }
  isOpen = false;
  return true;
}

void SetFastWriteMode() {
  if (!IsClient() && isOpen) D4SetSafeMode(false);
}
bool SetSafeWriteMode() { return IsClient() || !isOpen || D4SetSafeMode(true); }

void RefreshServerInfo() {
  if (isOpen) databaseSpace = Route().space();
}
