// What this room exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "output/runs.h"

std::span<const Run> SectionExports();

std::span<const Run> TextImports();
std::span<const Run> DatabaseMaintenances();
