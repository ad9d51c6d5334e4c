// The messages that the program has shown to the user.
#pragma once

#include <ostream>
#include <string>
#include <vector>

struct ShownMessage {
  int number = 0;
  std::string text;
  friend bool operator==(const ShownMessage &, const ShownMessage &) = default;
  // Prints the message when a test fails. language/messages/ has the text of each number.
  friend void PrintTo(const ShownMessage &message, std::ostream *out) {
    *out << "message " << message.number << " \"" << message.text << '"';
  }
};
extern std::vector<ShownMessage> shownMessages;
