// One request of each kind for the demo company, byte for byte, with what the server must answer.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct SampleRequest {
  int code;
  std::string body;
  std::optional<std::string> reply = ""; // its items; none: other tests look at what it does
};

// Their answers hold when they are made in this order.
std::vector<SampleRequest> SampleRequests();
