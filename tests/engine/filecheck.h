// Reads a database file by its format alone, with nothing of the engine, and finds every sector's use.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct FileContent {
  std::vector<std::string> faults; // sectors used twice, lost or out of the file; trees that contradict themselves
  std::map<std::int32_t, std::string> segments;             // of records and blocks: their data
  std::map<std::string, std::vector<std::int32_t>> indexes; // by name: the ids in order
  std::vector<std::size_t> nodeSizes;                       // entries in the leaves of the index "Blocks"
  std::size_t freeSectors = 0;
  std::int32_t queueEntries = 0;
};

// The keys of an index have a length that only the definitions know, by its name.
FileContent CheckFile(std::string_view file, const std::map<std::string, int> &keyLengths);
