// Counters that show whether a report, document, export or job has done anything. If they are the same at its end as at
// its start, and no record was stored, runs.cpp shows the message that nothing was found.
#pragma once

#include <cstdint>

extern std::uint32_t writtenCount; // reports that have begun, documents, and fields of text files
extern std::uint32_t messageCount; // messages shown by ShowErrorMessage
