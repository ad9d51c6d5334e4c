// The requests of this room, for app/wiring.cpp.
#pragma once

#include "database/network/requests.h"

std::span<const Request> RecordRequests();
std::span<const Request> SessionRequests();
