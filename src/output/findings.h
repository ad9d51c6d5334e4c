// Counters that show whether a report, document, export or job has done anything. If they are the same at its end as at
// its start, and no record was stored, runs.cpp shows the message that nothing was found.
#pragma once

#include <cstdint>

// Rises whenever output is written. If it is the same at the end of a job as at the start, the job has written nothing.
extern std::uint32_t writtenCount;
extern std::uint32_t messageCount; // how many messages ShowErrorMessage has shown
