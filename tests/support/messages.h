// What was said to the user.
#pragma once

#include <string>
#include <vector>

struct ShownMessage {
  int number = 0;
  std::string text;
  friend bool operator==(const ShownMessage &, const ShownMessage &) = default;
};
extern std::vector<ShownMessage> shownMessages;
