#include "database/records/database.h"

#include "core/services.h"
#include "database/records/blocks.h"
#include "database/records/locks.h"
#include "database/records/needs.h"
#include "database/records/route.h"
#include "texts/Log.h"

DatabaseSpace databaseSpace;

namespace {
bool open = false;
int lastOpenResult = 0;
std::filesystem::path folder = ".";
} // namespace

bool DatabaseIsOpen() { return open; }
int LastOpenResult() { return lastOpenResult; }
std::filesystem::path DatabaseFolder() { return folder; }

void OpenDatabase(const std::filesystem::path &file) {
  lastOpenResult = 0;
  if (!IsClient()) {
    folder = file.has_parent_path() ? file.parent_path() : ".";
    lastOpenResult = D4OpenDatabase(file);
    if (lastOpenResult != 0) return;
  }
  if (!InitDatabaseSession()) return;
  if (runMode == RunMode::server)
    EnterServerModule();
  else if (!LoginDialog())
    CloseAllWindowsAndDb();
  RefreshServerInfo();
}

bool OpenDefaultDatabase() {
  if (IsClient()) {
    if (!ConnectToServer()) runMode = RunMode::local;
  } else {
    OpenDatabaseDialog();
  }
  return open;
}

bool InitDatabaseSession() {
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
