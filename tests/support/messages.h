// What was said to the user.
#pragma once

#include <ostream>
#include <string>
#include <vector>

struct ShownMessage {
  int number = 0;
  std::string text;
  friend bool operator==(const ShownMessage &, const ShownMessage &) = default;
  // In a test that fails; language/messages/ tells what the number says.
  friend void PrintTo(const ShownMessage &message, std::ostream *out) {
    *out << "message " << message.number << " \"" << message.text << '"';
  }
};
extern std::vector<ShownMessage> shownMessages;
