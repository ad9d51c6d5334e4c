// JoinDatabase() registers with the program what a server answers to clients: requests for records, settings and
// logins. It also registers the functions with which scripts read records.
#pragma once

#include "database/network/requests.h"

void JoinDatabase();

std::span<const Request> RecordRequests();
std::span<const Request> SessionRequests();
std::span<const Request> LayoutRequests();
