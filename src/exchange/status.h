// Shows the progress of an import or export in its window. output/needs.h has the functions that open this window.
#pragma once

#include <cstdint>

// Shows how much of the file has been read, and how many free sectors the database has left.
void ShowFileProgress(std::int64_t position, std::int64_t size);
