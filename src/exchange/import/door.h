// The door of the import of text files, and the tables that it hands in.
#pragma once

#include "database/network/requests.h"
#include "output/runs.h"

void JoinImports();

std::span<const Run> TextImports();
std::span<const Request> ImportRequests();
