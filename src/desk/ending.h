// Ctrl+C and the system's request to end a program close the frame, as a user would: work is finished and stored. A
// second one ends the program at once.
#pragma once

namespace desk {

class EndRequests {
public:
  explicit EndRequests(int epoll); // becomes readable when a request comes
  ~EndRequests();
  EndRequests(const EndRequests &) = delete;

  bool take(); // one has come since the last call
};

} // namespace desk
