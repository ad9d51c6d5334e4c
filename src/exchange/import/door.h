// The import of text files: app/wiring.cpp calls JoinImports, which adds it to the program's imports and to the
// requests of clients.
#pragma once

#include "database/network/requests.h"
#include "output/runs.h"

void JoinImports();

std::span<const Run> TextImports();
std::span<const Request> ImportRequests();
