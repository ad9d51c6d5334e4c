// Makes new companies.
#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

// Makes a company with the data of DEFAULT.TXT in the program's folder, and opens it. The function `restore` can import
// the records of another company into it. If MakeCompany returns false, no company is open: LastOpenResult has the
// reason.
bool MakeCompany(const std::filesystem::path &file, const std::function<void()> &restore = {});
// Like MakeCompany, but also lets the user log in.
bool CreateDatabaseWithDefaults(const std::filesystem::path &file);

// Shows why a company could not be opened. Shows nothing if the user has cancelled the login.
void TellWhyNotOpen(std::string_view name, int result); // the result of D4OpenDatabase

// Deletes the data of DEFAULT.TXT from a new company, to make room for the backup of another one. If a user has worked
// in the company already, it deletes nothing and returns false.
bool EmptyNewCompany();

// Whether the company has transactions or invoices. If so, an import from another company does not change the name of
// this company, nor its number and date formats.
bool HasBegun();
