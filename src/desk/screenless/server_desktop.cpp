/*
 * Lets each pause of the loop collect socket news and turn a request to end into a CloseAsked
 * event.
 */
#include "desk/screenless/server_desktop.h"

#include "desk/charset.h"

#include <iostream>

namespace desk {

std::shared_ptr<Desktop> OpenServerDesktop() {
  const auto server = std::make_shared<ServerDesktop>();
  // Shares ownership with `server`, so the whole ServerDesktop lives as long as this pointer to
  // its member.
  return {server, &server->interface};
}

bool ServerLoop::pause(int milliseconds) {
  sockets_.collect(milliseconds);
  if (endRequests_.take()) post(CloseAsked{frame});
  return true;
}

long ServerLoop::milliseconds() { return ThisMachine::clock(); }

bool NoDialogs::error(Bytes text) {
  std::cerr << ToUtf8(text) << std::endl;
  return true;
}

Answer NoDialogs::ask(Bytes question, Answer) {
  std::cerr << ToUtf8(question) << " (nobody is here to answer)" << std::endl;
  return Answer::cancel;
}

} // namespace desk
