// Checks who may log in.
#pragma once

#include "database/records/records.h"
#include "registers/AccessVc.h"

// Checks the typed password. `name` can be the user's code or LoginName, and becomes his code. If the password is
// right, the session gets his rights.
bool LoginCheck(str255 &name, std::string_view password, Record<AccessVc> &rights);

// The hash of the password in admin.ini, empty when there is none. If the file has the password itself, it is replaced
// by its hash.
std::string AdministratorHash();
