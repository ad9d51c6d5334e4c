// New companies.
#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

// Makes and opens one with DEFAULT.TXT from the program's folder. False: none is open, and LastOpenResult tells why.
// `restore` brings the records of another one, before the file gets its name.
bool MakeCompany(const std::filesystem::path &file, const std::function<void()> &restore = {});
// The same for a user, who logs in.
bool CreateDatabaseWithDefaults(const std::filesystem::path &file);

// After a file could not be opened. Nothing when the user gave up at the login.
void TellWhyNotOpen(std::string_view name, int result); // that of D4OpenDatabase

// The backup of another company takes the place of what DEFAULT.TXT has brought, as long as nobody has worked in the new
// company. Otherwise nothing happens, and the answer is false.
bool EmptyNewCompany();

// Something is booked or invoiced. From then on files of others change neither its name nor how it writes numbers and dates.
bool HasBegun();
