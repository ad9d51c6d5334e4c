// Reads the files of language/. They have one entry on each line, and behind a semicolon a note for readers.
#pragma once

#include "definitions/compiler/faults.h"
#include "definitions/compiler/words.h"

#include <filesystem>
#include <fstream>
#include <string>

struct SourceLine {
  std::string text; // without the note; empty when there is nothing else
  std::string note;
};

// Splits a line into its text and its note, which begins behind a semicolon. A semicolon inside quotes begins no note.
SourceLine SplitNote(std::string_view line);

// Takes a text in quotes off the front of the line; a quote inside the text is written twice. If the line does not
// begin with such a text, returns nothing and reports a mistake.
std::optional<std::string> TakeText(std::string_view &line, Faults &faults);

// Calls `use` for each line of the file, with its text and the note that stands behind a semicolon. Lines without a
// text are skipped. Mistakes that `use` reports get the number of the line.
template <class Use> void ReadSource(const std::filesystem::path &path, Faults &faults, Use use) {
  std::ifstream file(path);
  faults.at(path.string(), 0);
  if (!file) faults.add("cannot be read");
  std::string line;
  for (int number = 1; std::getline(file, line); number++) {
    faults.at(path.string(), number);
    if (const SourceLine source = SplitNote(line); !source.text.empty()) use(source.text, source.note);
  }
}

// The .txt files of a folder in the order of their names.
std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path &folder);
