// Counters that show whether a report, document, export or maintenance has done something. When at its end none of them
// has changed, and nothing was stored, runs.cpp shows a message that nothing was found.
#pragma once

#include <cstdint>

extern std::uint32_t writtenCount; // reports that have begun, documents, and fields of text files
extern std::uint32_t messageCount; // messages shown by ShowErrorMessage
