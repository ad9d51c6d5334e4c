// Checks who may log in.
#pragma once

#include "database/records/records.h"
#include "registers/AccessVc.h"

// `name` is the user's code or his login name, and becomes his code. When the login is accepted, the current session
// has this user and his rights.
//
// In a company without users, everybody at the computer with the database is accepted. ADMIN is accepted with the
// password of admin.ini in the program's folder, if that file exists.
bool LoginCheck(str255 &name, std::string_view password, Record<AccessVc> &rights);

// The hash of the password in admin.ini, empty when there is none. If the file has the password itself, it is replaced
// by its hash.
std::string AdministratorHash();
