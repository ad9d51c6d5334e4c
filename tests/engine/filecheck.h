// Checks a database file without any code of the engine: reads the file format by itself, and finds out what each
// sector is used for.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct FileContent {
  std::vector<std::string> faults; // sectors used twice, lost or out of the file; trees that contradict themselves
  // The data of each record and settings block, by segment number.
  std::map<std::int32_t, std::string> segments;
  std::map<std::string, std::vector<std::int32_t>> indexes; // by name of the index: the record ids in its order
  std::vector<std::size_t> nodeSizes;                       // number of entries in each leaf of the index "Blocks"
  std::size_t freeSectors = 0;
  std::int32_t queueEntries = 0;
};

// `keyLengths` has the length of the keys of each index, by the name of the index: the file does not store it.
FileContent CheckFile(std::string_view file, const std::map<std::string, int> &keyLengths);
