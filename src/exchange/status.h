// The window that tells how far an import or export is. output/needs.h opens and closes it.
#pragma once

#include <cstdint>

// How much of the file has been read, and how many sectors the database has to spare for the rest.
void ShowFileProgress(std::int64_t position, std::int64_t size);
