// The message that a job shows at its end, such as which documents it has left out. A client shows only one message for
// each job, so everything goes into this one. The client's message is short: if there are many documents, it names the
// first ones and says how many more there are.
//
//   ClosingMessage message;
//   message.add(msg::DeliveriesNotApproved, deliveries);
//   message.add(msg::OnlyServicesLeft, orders);
//   message.tell();
#pragma once

#include "core/namelist.h"

#include <optional>

class ClosingMessage {
public:
  ClosingMessage() = default;
  explicit ClosingMessage(int heading) : heading_(heading) {}

  // Adds a message, followed by the names of documents or by a text. Does nothing if there are no names, or the text is
  // empty. The first message becomes the heading, unless the constructor has set one.
  void add(int message, const NameList &names);
  void add(int message, std::string_view text);
  // Adds a text or names behind the message that was added last.
  void add(std::string_view text) { parts_.push_back({std::string(text)}); }
  void add(const NameList &names) { parts_.push_back({{}, names}); }

  void tell() const; // shows the message; does nothing when there is no heading
  void tellAsFailure() const;

private:
  struct Part {
    std::string text;
    NameList names = NameList();
  };
  void begin(int message);
  std::string text() const;

  std::optional<int> heading_;
  std::vector<Part> parts_;
};
