// What was said to the user, where no window room is linked that shows it.
#pragma once

#include <string>
#include <vector>

struct ShownMessage {
  int number = 0;
  std::string text;
  friend bool operator==(const ShownMessage &, const ShownMessage &) = default;
};
extern std::vector<ShownMessage> shownMessages;
