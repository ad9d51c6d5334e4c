// The files of language/: one thing on each line, and behind a semicolon a note for those who read it.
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

SourceLine SplitNote(std::string_view line); // a semicolon inside quotes is text

// Takes a text in quotes off the front of the line; a quote inside it is written twice. None, and a fault, when there
// is no such text.
std::optional<std::string> TakeText(std::string_view &line, Faults &faults);

// Hands over the lines of a file that hold more than a note. Faults are reported for the line at hand.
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
