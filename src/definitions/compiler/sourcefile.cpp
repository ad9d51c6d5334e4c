/*
 * Takes source lines apart with one shared rule for quotes, and finds the source files of a
 * folder.
 */
#include "definitions/compiler/sourcefile.h"

#include <algorithm>

SourceLine SplitNote(std::string_view line) {
  std::size_t end = 0;
  // A doubled quote switches `quoted` off and on again, so the semicolon in `"a "" ; b"` stays in
  // the text.
  for (bool quoted = false; end < line.size() && (quoted || line[end] != ';'); end++)
    if (line[end] == '"') quoted = !quoted;
  const std::string_view note = end < line.size() ? Trimmed(line.substr(end + 1)) : "";
  return {std::string(Trimmed(line.substr(0, end))), std::string(note)};
}

std::optional<std::string> TakeText(std::string_view &line, Faults &faults) {
  line = Trimmed(line);
  std::string text;
  for (std::size_t at = 1; line.starts_with('"') && at < line.size(); at++) {
    if (line[at] == '"') {
      if (at + 1 == line.size() || line[at + 1] != '"') {
        line = Trimmed(line.substr(at + 1));
        return text;
      }
      // Skips the first of two quotes, so that the second is added to the text.
      at++;
    }
    text += line[at];
  }
  faults.add("a text in quotes is missing");
  return {};
}

std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path &folder) {
  std::vector<std::filesystem::path> found;
  // With an error code, a folder that cannot be opened gives an empty list, not an exception.
  std::error_code none;
  for (const auto &entry : std::filesystem::directory_iterator(folder, none))
    if (entry.path().extension() == ".txt") found.push_back(entry.path());
  std::ranges::sort(found);
  return found;
}
