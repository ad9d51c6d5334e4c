// Mistakes in the sources of the language file, each with its file and line.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// `; 131 is free`, behind what is told of a number that two have.
template <class IsTaken> std::string NextFree(int taken, int last, IsTaken isTaken) {
  for (int number = taken + 1; number <= last; number++)
    if (!isTaken(number)) return "; " + std::to_string(number) + " is free";
  for (int number = taken - 1; number > 0; number--)
    if (!isTaken(number)) return "; " + std::to_string(number) + " is free";
  return "; no number is free";
}

class Faults {
public:
  // What is reported from now on stands there; line 0: the file as a whole.
  void at(std::string file, int line) {
    file_ = std::move(file);
    line_ = line;
  }
  void add(std::string_view text) {
    list_.push_back(file_ + (line_ ? ":" + std::to_string(line_) : "") + ": " + std::string(text));
  }
  const std::vector<std::string> &list() const { return list_; }

  // What somebody should know, and nothing has to wait for.
  void addNote(std::string_view text) {
    add(text);
    notes_.push_back(std::move(list_.back()));
    list_.pop_back();
  }
  const std::vector<std::string> &notes() const { return notes_; }

  // Where the reader stands, to return to after another file.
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
