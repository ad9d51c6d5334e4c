// Logins take turns, and after a refused login the same address has to wait before it can try again.
//
// Checking a password takes as long as fifty stores, on the only thread. So after each check the thread is free for
// others for twice that time. An address from which a login was refused within the last minute gets one try a second,
// and all such addresses together get four. A login that waits stays unread, and holds up nothing but its own
// connection.
#pragma once

#include "database/network/transport.h"

bool IsTurnToLogIn(Connection &connection); // false: the login has to wait, and the connection asks again later
void NoteLogin(const std::string &address, long milliseconds, bool refused); // call it after checking a password
void ForgetRefusedLogins();
