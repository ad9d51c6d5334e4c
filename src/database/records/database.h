// Opening, creating and closing the database of a company.
#pragma once

#include "database/records/session.h"

#include <cstdint>
#include <filesystem>
#include <functional>

bool DatabaseIsOpen(); // in a client: whether the server has accepted its login

// Opens the file and lets the user log in. If DatabaseIsOpen is false afterwards, LastOpenResult tells why (numbers as
// in engine.h; 0 when the user gave up).
void OpenDatabase(const std::filesystem::path &file);
int LastOpenResult();
// Creates a database and opens it; never replaces a file. `fill` stores its first records and settings, `restore`
// imports a backup. If this returns false, LastOpenResult tells why.
bool CreateDatabase(const std::filesystem::path &file, const std::function<void()> &fill,
                    const std::function<void()> &restore = {});
// Shows the login, and closes the database if the user gives up. Nobody logs in at a server: it shows its status
// instead.
void LetUserLogIn();
bool IsUntouched(); // whether the company is new: nothing was stored after its first records and settings
// Called at the start when no file was named: a client connects to its server, otherwise the user chooses a company.
// Returns false if no database is open afterwards.
bool OpenDefaultDatabase();
// Called after the file was opened or, in a client, after the server has accepted the login. Adapts stored records to
// new fields, and clears the cache and the locks. Returns false if the database cannot be used.
bool InitDatabaseSession();
// Returns false if a window refused to close; then the database stays open.
bool CloseAllWindowsAndDb();

std::filesystem::path DatabasePath();   // of the open database
std::filesystem::path DatabaseFolder(); // in which the open database lies

// Whether a database transaction or a text import is running. If it fails, everything that is stored now is undone with
// it.
bool HoldIsOpen();

// For bulk loading: after SetFastWriteMode nothing is committed until SetSafeWriteMode. SetSafeWriteMode commits
// everything, or returns false if all of it was undone.
void SetFastWriteMode();
bool SetSafeWriteMode();

// In kilobytes, for status lines. RefreshServerInfo updates `databaseSpace`.
struct DatabaseSpace {
  std::int32_t free = 0, used = 0;
};
extern DatabaseSpace databaseSpace;
void RefreshServerInfo();

str255 CompanyName(); // empty when no database is open
