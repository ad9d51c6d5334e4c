// Mistakes in the sources of the language file, each with its file and line.
#pragma once

#include <string>
#include <string_view>
#include <vector>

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

  // Where the reader stands, to return to after another file.
  struct Place {
    std::string file;
    int line;
  };
  Place place() const { return {file_, line_}; }
  void at(Place place) { at(std::move(place.file), place.line); }

private:
  std::vector<std::string> list_;
  std::string file_;
  int line_ = 0;
};
