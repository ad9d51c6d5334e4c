// What a job tells at its end, such as what it has left out. A client shows one message for each job, so all is said in one.
// It gets no more than a request has room for, and then each list of names has its share of that.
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

  // The first one is the heading, where there is none yet. Without names, or a text, there is nothing to say.
  void add(int message, const NameList &names);
  void add(int message, std::string_view text);
  // What follows there.
  void add(std::string_view text) { parts_.push_back({std::string(text)}); }
  void add(const NameList &names) { parts_.push_back({{}, names}); }

  void tell() const; // nothing when there is nothing to say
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
