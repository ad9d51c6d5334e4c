// Decides which client may log in next. This protects the server against programs that try many passwords.
//
// The program has only one thread, and checking a password takes long. So after each check, the server answers other
// requests for twice that time. If a login was refused, its address can try only once a second during the next minute,
// and all such addresses together four times a second. A login that has to wait delays only its own connection.
#pragma once

#include "database/network/transport.h"

// Returns false if the login has to wait. The connection then calls this again later.
bool IsTurnToLogIn(Connection &connection);
void NoteLogin(const std::string &address, long milliseconds, bool refused); // call this after checking a password
void ForgetRefusedLogins();
