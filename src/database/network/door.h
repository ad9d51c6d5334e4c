// JoinDatabase() registers the functions that answer requests of clients, and those with which scripts read records.
#pragma once

#include "database/network/requests.h"

void JoinDatabase();

std::span<const Request> RecordRequests();
std::span<const Request> SessionRequests();
std::span<const Request> LayoutRequests();
