// Makes new companies.
#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

// Makes and opens a new company, with the data of DEFAULT.TXT in the program's folder. False: no company is open, and
// LastOpenResult has the reason. `restore` can import the records of another company before the file gets its name.
bool MakeCompany(const std::filesystem::path &file, const std::function<void()> &restore = {});
// As MakeCompany, and lets the user log in.
bool CreateDatabaseWithDefaults(const std::filesystem::path &file);

// Shows why a company could not be opened. Shows nothing if the user has cancelled the login.
void TellWhyNotOpen(std::string_view name, int result); // the result of D4OpenDatabase

// Deletes what DEFAULT.TXT has brought into a new company, to make room for the backup of another one. If somebody has
// worked in the company already, it does nothing and returns false.
bool EmptyNewCompany();

// Whether the company has transactions or invoices. If so, files of other companies change neither its name nor its
// number and date formats.
bool HasBegun();
