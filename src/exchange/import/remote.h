// A client imports nothing itself: it sends the file to its server, which imports it when nobody else is logged in.
#pragma once

#include <filesystem>

// Sends the file to the server, with the kind of import and the settings that the user has chosen (`currentRun`).
void ImportAtServer(const std::filesystem::path &file);
