// A client imports nothing itself: it sends the file to its server, which imports it when nobody else is logged in.
#pragma once

#include <filesystem>

void ImportAtServer(const std::filesystem::path &file); // `currentRun` has the number and the settings of the import
