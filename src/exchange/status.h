// The window that shows the progress of an import or export. output/needs.h opens and closes it.
#pragma once

#include <cstdint>

// Shows how much of the file has been read, and how many free sectors the database has left.
void ShowFileProgress(std::int64_t position, std::int64_t size);
