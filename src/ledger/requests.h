// What clients ask of the ledger, for app/wiring.cpp. Each request stands beside the function that makes it.
#pragma once

#include "database/network/requests.h"

std::span<const Request> LoginRequests();
std::span<const Request> BusinessRequests();
std::span<const Request> PriceRequests();
std::span<const Request> RateRequests();
std::span<const Request> PickListRequests();
std::span<const Request> WorkRequests();
std::span<const Request> ActionRequests();
