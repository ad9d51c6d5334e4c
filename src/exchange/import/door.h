// JoinImports registers the import of text files with the program. app/wiring.cpp calls it at the start.
#pragma once

#include "database/network/requests.h"
#include "output/runs.h"

void JoinImports();

std::span<const Run> TextImports();
std::span<const Request> ImportRequests();
