// New companies.
#pragma once

#include <filesystem>

// Makes and opens one with DEFAULT.TXT from the program's folder, and lets the user log in. False: none is open.
bool CreateDatabaseWithDefaults(const std::filesystem::path &file);

// The backup of another company takes the place of what DEFAULT.TXT has brought, as long as nobody has worked in the new
// company. Otherwise nothing happens.
void EmptyNewCompany();
