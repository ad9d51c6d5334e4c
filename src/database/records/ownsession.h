// That of the user at this program, also while a client is served.
#pragma once

#include "database/records/session.h"

Session &OwnSession();
