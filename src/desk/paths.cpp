/*
 * Translates file names with drives, backslashes and the program's character set into paths on
 * this system, and back. Place() walks through a name part by part and looks each one up on the
 * disk, so the result depends on which files exist. NameOfPath() goes the other way and writes
 * letters that the character set lacks as hex digits, which the lookup understands. The rest
 * checks, makes and recognizes files and splits command lines.
 */
#include "desk/paths.h"

#include "desk/charset.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>
#include <utility>

namespace desk {
namespace {

// Names of different length are never equal. The bytes are unsigned because tolower() is undefined
// for negative values.
bool EqualNoCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

constexpr char escape = '?'; // begins a byte in hex digits, such as "?D0"; only for bytes from 0x80 on

std::string Escaped(std::string_view bytes) {
  std::string text;
  for (const unsigned char byte : bytes) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    text += {escape, digits[byte >> 4], digits[byte & 15]};
  }
  return text;
}

// Both digits must be valid: in "?8x" the question mark is copied as it is, and reading goes on at
// the 8.
std::string Unescaped(std::string_view text) {
  std::string bytes;
  while (!text.empty()) {
    unsigned byte = 0;
    // Only "?80" to "?FF" stand for a byte: "?2F" must not become a slash.
    const bool escaped = text.size() >= 3 && text[0] == escape &&
                         std::from_chars(text.data() + 1, text.data() + 3, byte, 16).ptr == text.data() + 3 &&
                         byte >= 0x80;
    bytes += escaped ? static_cast<char>(byte) : text[0];
    text.remove_prefix(escaped ? 3 : 1);
  }
  return bytes;
}

// Returns the path of a file in the folder. In `name`, hex digits such as "?D0?96" can stand for a letter that the
// program's character set lacks (see NameOfPath).
std::filesystem::path EntryAsTyped(const std::filesystem::path &folder, const std::string &name) {
  // A file that really has "?D0" in its name comes first. If neither file exists, the name stays
  // as typed.
  const std::filesystem::path meant = folder / Unescaped(name);
  return !FileExists(folder / name) && FileExists(meant) ? meant : folder / name;
}

// As EntryAsTyped, but when there is no such file, also finds one whose name differs only in capitals.
std::filesystem::path Entry(const std::filesystem::path &folder, const std::string &name) {
  const std::filesystem::path typed = EntryAsTyped(folder, name);
  if (FileExists(typed)) return typed;
  std::error_code error;
  // If several names differ only in capitals, the first one listed is taken, in no fixed order. A
  // folder that cannot be read lists nothing, so the typed name is returned.
  for (const auto &entry : std::filesystem::directory_iterator(folder, error))
    if (EqualNoCase(entry.path().filename().string(), Unescaped(name))) return entry.path();
  return typed;
}

bool StartsWithDrive(std::string_view path) {
  return path.size() >= 2 && path[1] == ':' && std::isalpha(static_cast<unsigned char>(path[0]));
}

// "C:\Data\LIST.TXT" becomes drives/c in the program folder, then Data, then LIST.TXT, each in the
// capitals found on the disk. "C:LIST.TXT" also starts at the top of the drive. A name without
// drive or leading slash starts in the program folder.
std::filesystem::path Place(std::string_view name, decltype(Entry) lastEntry) {
  std::string path = ToUtf8(name.substr(0, name.find('\0'))); // a zero byte ends the name
  std::replace(path.begin(), path.end(), '\\', '/');
  std::filesystem::path place = ProgramFolder();
  if (StartsWithDrive(path)) {
    place = place / "drives" / std::string(1, static_cast<char>(std::tolower(static_cast<unsigned char>(path[0]))));
    path.erase(0, 2);
  } else if (path.starts_with('/')) {
    place = "/";
  }
  for (std::size_t from = 0; from < path.size();) {
    const std::size_t end = std::min(path.find('/', from), path.size());
    // Slashes at the end do not count: in "a/b//" the last part is b.
    const bool isLast = path.find_first_not_of('/', end) == path.npos;
    if (end > from) place = (isLast ? lastEntry : Entry)(place, path.substr(from, end - from));
    from = end + 1;
  }
  return place;
}

} // namespace

std::filesystem::path ProgramFolder() {
  if (const char *folder = std::getenv("OVRIN_HOME"); folder && *folder) return std::filesystem::absolute(folder);
  const char *home = std::getenv("HOME");
  return std::filesystem::path(home && *home ? home : "/") / ".local/share/ovrin";
}

std::filesystem::path LocalPath(std::string_view name) { return Place(name, Entry); }
// Only the last part differs from LocalPath(): if list.txt exists, LIST.TXT still names a new file
// here, while folders on the way are found in any capitals.
std::filesystem::path PathToWrite(std::string_view name) { return Place(name, EntryAsTyped); }

// Compares names only, without the disk. The folder itself gives "." and is not below; a path with
// ".." after the folder is refused even if it leads back inside.
bool LiesBelow(const std::filesystem::path &path, const std::filesystem::path &folder) {
  const std::filesystem::path rest = path.lexically_relative(folder);
  return !rest.empty() && std::ranges::none_of(rest, [](const auto &part) { return part == ".." || part == "."; });
}

std::string NameOfPath(const std::filesystem::path &path) {
  const std::string text = path.string();
  std::string name;
  for (std::size_t from = 0, end; from < text.size(); from = end) {
    // In UTF-8, the bytes after the first of a letter have the form 10xxxxxx. So D0 96 is cut out
    // as one letter.
    constexpr auto goesOn = [](char byte) { return (byte & 0xC0) == 0x80; };
    for (end = from + 1; end < text.size() && goesOn(text[end]);) end++;
    const std::string letter = text.substr(from, end - from), own = FromUtf8(letter);
    // A letter is kept only if it survives the way to the character set and back; otherwise D0 96
    // becomes "?D0?96".
    name += ToUtf8(own) == letter ? own : Escaped(letter);
  }
  std::replace(name.begin(), name.end(), '/', '\\');
  return name;
}

bool HasForeignLetters(std::string_view name) {
  // Without a separator, npos + 1 is 0, so the whole name is looked at.
  const std::string_view last = name.substr(name.find_last_of("\\/") + 1);
  return Unescaped(last) != last;
}

// Also true for folders, which Entry() needs on the way to a file. An error counts as absent.
bool FileExists(const std::filesystem::path &path) {
  std::error_code error;
  return std::filesystem::exists(path, error);
}

// An existing file keeps its content and permissions, and the caller is not told of a failure.
void MakeFile(const std::filesystem::path &file, std::filesystem::perms mode) {
  // Sets the permissions while it makes the file. Otherwise others could open the file before.
  const int made = open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, static_cast<mode_t>(mode));
  if (made >= 0) close(made);
}

bool IsDatabaseFile(const std::filesystem::path &file) {
  using namespace std::string_view_literals;
  constexpr std::size_t versionPlace = 38;
  std::error_code error;
  // Reads 42 bytes; a shorter file fails here and is not a database.
  char head[versionPlace + 4];
  if (!std::filesystem::is_regular_file(file, error) || !std::ifstream(file, std::ios::binary).read(head, sizeof head))
    return false;
  const std::string_view version(head + versionPlace, 4);
  // The same four bytes in either order, matching the first byte. The suffix sv keeps the zero
  // bytes, at which a plain string would end.
  return (head[0] == 1 && version == "\xA1\x0C\0\0"sv) || (head[0] == 0 && version == "\0\0\x0C\xA1"sv);
}

// Quotes keep blanks in a word and are dropped themselves: "a b"c gives the one word a bc. An
// empty pair gives an empty word, and an open quote lasts to the end of the line.
std::vector<std::string> SplitCommandLine(std::string_view line) {
  std::vector<std::string> words;
  bool inWord = false, quoted = false;
  for (const char letter : line) {
    const bool blank = letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n';
    if (blank && !quoted) {
      inWord = false;
      continue;
    }
    if (!std::exchange(inWord, true)) words.emplace_back();
    if (letter == '"')
      quoted = !quoted;
    else
      words.back() += letter;
  }
  return words;
}

} // namespace desk
