// JoinDatabase() registers the requests about records, settings and sessions that a server answers, and the record
// calls of scripts.
#pragma once

#include "database/network/requests.h"

void JoinDatabase();

std::span<const Request> RecordRequests();
std::span<const Request> SessionRequests();
std::span<const Request> LayoutRequests();
