// The session of the user who sits at this program. While the program serves a client, CurrentSession() returns the
// session of that client instead.
#pragma once

#include "database/records/session.h"

Session &OwnSession();
