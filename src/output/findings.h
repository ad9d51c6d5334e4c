// What tells the user that a run has found something to do: it has written, stored or said something. For a run without any
// of that runs.cpp speaks, so that no report, document, export or maintenance ends without a word.
#pragma once

#include <cstdint>

extern std::uint32_t writtenCount; // reports that have begun, documents, and fields of text files
extern std::uint32_t messageCount; // of what ShowErrorMessage has told
