// Until the end of the scope, messages to the user go to the given function instead, or to nobody.
//
//   const MessagesTo nobody;
//   const MessagesTo list([&](int number, std::string_view text) { said.emplace_back(number, text); });
#pragma once

#include "database/records/session.h"

#include <utility>

class MessagesTo {
public:
  explicit MessagesTo(MessageReceiver other = [](int, std::string_view) {})
      : before_(std::exchange(messageReceiver, std::move(other))) {}
  ~MessagesTo() { messageReceiver = std::move(before_); }
  MessagesTo(const MessagesTo &) = delete;

private:
  MessageReceiver before_;
};
