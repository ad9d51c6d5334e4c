// One request of each kind for the demo company, byte for byte, with what the server must answer.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct SampleRequest {
  int code;
  std::string body;
  std::optional<std::string> reply = ""; // the items of the reply; none: not compared here
};

// The replies are right only if the requests are sent in this order.
std::vector<SampleRequest> SampleRequests();
