// The session of the user at this program, even while the program serves a client.
#pragma once

#include "database/records/session.h"

Session &OwnSession();
