// Exports of a whole company, or of single registers and settings. JoinBackups adds them to the program's exports.
#pragma once

#include "output/runs.h"

void JoinBackups();

std::span<const Run> SectionExports();
std::span<const Run> DatabaseMaintenances();
