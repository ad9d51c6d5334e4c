// Where the program's files are. Names inside the program may come from other machines: with backslashes, a drive
// and any letter case. One function turns them into paths of this one.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace desk {

// Language file, settings, log and link.ini: OVRIN_HOME, else ~/.local/share/ovrin.
std::filesystem::path ProgramFolder();

// "SETUP.TXT" lies in the program's folder and "C:\MB\OUT\X.EEP" in drives/c/MB/OUT there; "\home\ann\A.TXT" is a
// path of this machine. Each part of a name is taken as it is written when it exists, else as a name that differs
// in the case of A to Z only, else as written.
std::filesystem::path LocalPath(std::string_view name);
// The same for a file that is written. Its own name is taken as it stands: one in other capitals is another file, and
// stays.
std::filesystem::path PathToWrite(std::string_view name);

// Wherever that folder's own links lead, but not by "..". What a record or a peer names is checked like that.
bool LiesBelow(const std::filesystem::path &path, const std::filesystem::path &folder);

// The way back, for the user's choice of a file: a path in the program's character set, with backslashes. What the set
// lacks stands there as "?D0" for each of its bytes, so that every file that exists can be named.
std::string NameOfPath(const std::filesystem::path &);

bool HasForeignLetters(std::string_view name); // in its last part: only a file that exists is called so

bool FileExists(const std::filesystem::path &); // false also for what lies where the user may not look

// A new file with the company's data is for the user and his group. It has its mode from the start, or others could open it
// and go on reading. One that exists keeps its own.
constexpr std::filesystem::perms privateFile = std::filesystem::perms(0660);
void MakeFile(const std::filesystem::path &, std::filesystem::perms = privateFile);

// By its first sector (docs/database-file.md), whatever its name. Nothing that the program writes may take its place.
bool IsDatabaseFile(const std::filesystem::path &);

// Words of a command line; a word in double quotes may hold blanks. No shell ever sees it.
std::vector<std::string> SplitCommandLine(std::string_view line);

} // namespace desk
