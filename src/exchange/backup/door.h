// Backups and the exports of single sections: app/wiring.cpp calls JoinBackups, which adds them to the program's
// exports.
#pragma once

#include "output/runs.h"

void JoinBackups();

std::span<const Run> SectionExports();
std::span<const Run> DatabaseMaintenances();
