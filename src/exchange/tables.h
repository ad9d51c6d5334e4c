// What this room exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/network/requests.h"
#include "output/runs.h"

std::span<const Run> SectionExports();

std::span<const Run> TextImports();
std::span<const Run> DatabaseMaintenances();
std::span<const Request> ImportRequests();
