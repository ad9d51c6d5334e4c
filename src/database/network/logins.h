// Who has been refused has to wait for his next try.
//
// Checking a password takes as long as fifty stores, on the only thread. So an address from which a login was refused
// within the last minute gets one try a second, all such addresses together get four, and their connections take turns.
// A login that waits stays unread, and holds up nothing but its own connection.
#pragma once

#include "database/network/transport.h"

bool IsTurnToLogIn(Connection &connection); // else it stands in the line, and asks again
void NoteRefusedLogin(const std::string &address);
void ForgetRefusedLogins();
