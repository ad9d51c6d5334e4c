// Counters that show whether a report, document, export or job has done anything. If they are the same at its end as at
// its start, and no record was stored, runs.cpp shows the message that nothing was found.
#pragma once

#include <cstdint>

extern std::uint32_t writtenCount; // how many reports, documents and fields of text files were begun
extern std::uint32_t messageCount; // how many messages ShowErrorMessage has shown
