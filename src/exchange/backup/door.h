// The door of backups and of the exports of single sections, and the tables that it hands in.
#pragma once

#include "output/runs.h"

void JoinBackups();

std::span<const Run> SectionExports();
std::span<const Run> DatabaseMaintenances();
