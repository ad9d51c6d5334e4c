// Counters that show whether a report, document, export or maintenance has done something. If it ends without having
// changed any of them or stored a record, runs.cpp shows the message that nothing was found.
#pragma once

#include <cstdint>

extern std::uint32_t writtenCount; // reports that have begun, documents, and fields of text files
extern std::uint32_t messageCount; // messages shown by ShowErrorMessage
