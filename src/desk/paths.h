// Where the program's files are. File names inside the program may come from other machines: with backslashes, a drive
// and any letter case. LocalPath turns them into paths of this machine.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace desk {

// The folder with the language file, settings, log and link.ini: OVRIN_HOME, or ~/.local/share/ovrin if that is not
// set.
std::filesystem::path ProgramFolder();

// Converts a file name of the program to a path of this machine:
// - "SETUP.TXT" is in the program's folder.
// - "C:\MB\OUT\X.EEP" is in drives/c/MB/OUT of the program's folder.
// - "\home\ann\A.TXT" is /home/ann/A.TXT.
// If a file or folder does not exist with this name, one with other capitals is used.
std::filesystem::path LocalPath(std::string_view name);
// For a file that is going to be written. Like LocalPath, this finds folders regardless of capitals, but not the file:
// writing a.txt must not overwrite A.TXT.
std::filesystem::path PathToWrite(std::string_view name);

// Whether the path lies in the folder. Links inside the folder may lead elsewhere, but the path may not contain "..".
// Names that come from records or from other machines are checked with this.
bool LiesBelow(const std::filesystem::path &path, const std::filesystem::path &folder);

// The reverse of LocalPath: returns the program's name for a file. Letters that the program's character set lacks
// become hex digits, such as "?D0?96".
std::string NameOfPath(const std::filesystem::path &);

bool HasForeignLetters(std::string_view name); // the file's name has letters that the program's character set lacks

bool FileExists(const std::filesystem::path &); // also false if the user may not read the folder

// Makes a new file for the company's data, which only the user and his group may read. An existing file keeps its
// permissions.
constexpr std::filesystem::perms privateFile = std::filesystem::perms(0660);
void MakeFile(const std::filesystem::path &, std::filesystem::perms = privateFile);

// Recognises a database by its first sector (docs/database-file.md), whatever its name. The program checks this before
// it writes a file, so that no database is overwritten.
bool IsDatabaseFile(const std::filesystem::path &);

// The words of a command line; a word in double quotes may contain blanks. No shell is involved.
std::vector<std::string> SplitCommandLine(std::string_view line);

} // namespace desk
