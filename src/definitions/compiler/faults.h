// Collects the mistakes in descriptions of registers, windows and texts, each with its file and line.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// Returns `; 131 is free`, which is added to the message that a number is already taken.
template <class IsTaken> std::string NextFree(int taken, int last, IsTaken isTaken) {
  for (int number = taken + 1; number <= last; number++)
    if (!isTaken(number)) return "; " + std::to_string(number) + " is free";
  for (int number = taken - 1; number > 0; number--)
    if (!isTaken(number)) return "; " + std::to_string(number) + " is free";
  return "; no number is free";
}

class Faults {
public:
  // Sets the file and line for the mistakes that are reported from now on. Line 0: the file as a whole.
  void at(std::string file, int line) {
    file_ = std::move(file);
    line_ = line;
  }
  void add(std::string_view text) {
    list_.push_back(file_ + (line_ ? ":" + std::to_string(line_) : "") + ": " + std::string(text));
  }
  const std::vector<std::string> &list() const { return list_; }

  // Adds a note, which does not stop the build.
  void addNote(std::string_view text) {
    add(text);
    notes_.push_back(std::move(list_.back()));
    list_.pop_back();
  }
  const std::vector<std::string> &notes() const { return notes_; }

  // The current file and line. A reader saves them before it reads another file, and restores them afterwards.
  struct Place {
    std::string file;
    int line;
  };
  Place place() const { return {file_, line_}; }
  void at(Place place) { at(std::move(place.file), place.line); }

private:
  std::vector<std::string> list_, notes_;
  std::string file_;
  int line_ = 0;
};
