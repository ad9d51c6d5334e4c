// Makes new companies.
#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

// Makes a company with the data of DEFAULT.TXT in the program's folder, and opens it. The function `restore` can import
// the records of another company into it. If MakeCompany returns false, no company is open: LastOpenResult has the
// reason.
bool MakeCompany(const std::filesystem::path &file, const std::function<void()> &restore = {});
// Makes a company with default data, opens it, and lets the user log in.
bool CreateDatabaseWithDefaults(const std::filesystem::path &file);

// Shows why a company could not be opened. Shows nothing if the user has cancelled the login.
void TellWhyNotOpen(std::string_view name, int result); // the result of D4OpenDatabase

// Deletes the data that every new company starts with, so that a backup can be restored into it. If a user has already
// worked in the company, deletes nothing and returns false.
bool EmptyNewCompany();

// Whether the company has transactions or invoices. If so, an import from another company does not change the name of
// this company, nor its number and date formats.
bool HasBegun();
