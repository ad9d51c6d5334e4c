// Checks who may log in.
#pragma once

#include "database/records/records.h"
#include "registers/AccessVc.h"

// Checks the name and password that the user has typed. `name` is his code or LoginName, and is set to his code. If he
// is accepted, the current session gets his code and his rights.
//
// In a company without users, everybody at the computer with the database is accepted. ADMIN is accepted with the
// password of admin.ini in the program's folder, if that file exists.
bool LoginCheck(str255 &name, std::string_view password, Record<AccessVc> &rights);

// The hash of the password in admin.ini, empty when there is none. If the file has the password itself, it is replaced
// by its hash.
std::string AdministratorHash();
