// When the user presses Ctrl+C, or the system asks the program to end, the program closes its main window in the normal
// way, so that work is finished and stored. A second request ends the program at once.
#pragma once

namespace desk {

class EndRequests {
public:
  explicit EndRequests(int epoll); // this epoll becomes readable when a request comes
  ~EndRequests();
  EndRequests(const EndRequests &) = delete;

  bool take(); // whether the user or the system has asked the program to end since the last call
};

} // namespace desk
