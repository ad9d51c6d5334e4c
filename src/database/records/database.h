// Opening and closing the database of a company, and what the program is to it.
#pragma once

#include "database/records/session.h"

#include <cstdint>
#include <filesystem>
#include <functional>

bool DatabaseIsOpen(); // here or, in a client, at the server

// Opens the file and lets the user log in. Afterwards it is open, or LastOpenResult tells why not (engine.h: 0 when
// the user gave up).
void OpenDatabase(const std::filesystem::path &file);
int LastOpenResult();
// Makes and opens one, which `fill` gives its first records and settings, and `restore` those of another company. It gets
// its name when both have ended: who is killed before leaves no company. Never in the place of a file that exists. False:
// none is open, and LastOpenResult tells why.
bool CreateDatabase(const std::filesystem::path &file, const std::function<void()> &fill,
                    const std::function<void()> &restore = {});
void LetUserLogIn(); // closes it when he gives up; a server lets its clients log in
bool IsUntouched();  // no record has been stored in the open database since it was made
// At the start without a file: a client connects to its server, everybody else is asked. False: none is open.
bool OpenDefaultDatabase();
// In a client the server's database counts as open once the login was accepted: this makes it usable here.
bool InitDatabaseSession();
// False: a window refused, and everything stays as it is.
bool CloseAllWindowsAndDb();

std::filesystem::path DatabasePath();   // the open one
std::filesystem::path DatabaseFolder(); // where it lies, with its settings files

bool HoldIsOpen(); // whatever is stored now is kept or lost together with somebody's unfinished work

// For bulk loading: nothing is committed until it is switched back. False: nothing of it was kept.
void SetFastWriteMode();
bool SetSafeWriteMode();

// In kilobytes, for status lines; as RefreshServerInfo last found them.
struct DatabaseSpace {
  std::int32_t free = 0, used = 0;
};
extern DatabaseSpace databaseSpace;
void RefreshServerInfo();

str255 CompanyName(); // empty without a database
