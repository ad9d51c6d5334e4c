// Who may log in.
#pragma once

#include "database/records/records.h"
#include "registers/AccessVc.h"

// Takes the user's code or his other name, and gives back the code. Once it is accepted, the current session knows who
// works there.
//
// In a company without users everybody is accepted who sits at the machine of the database. ADMIN is accepted with the
// password of admin.ini in the program's folder, when there is one.
bool LoginCheck(str255 &name, std::string_view password, Record<AccessVc> &rights);

// The hash of admin.ini, empty when there is none. A password that was written there in clear is replaced by its hash.
std::string AdministratorHash();
