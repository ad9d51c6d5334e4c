/*
 * Joins real sockets to windows without a screen, and turns signals into ordinary events. The
 * handler sets a flag and wakes the epoll of the sockets; pause() then posts CloseAsked, which the
 * loop hands out like any other event.
 */
#include "desk/fake/server_desktop.h"

#include "desk/charset.h"

#include <csignal>
#include <iostream>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace desk {
namespace {

int wakeUp = -1; // makes the loop return from its wait
volatile std::sig_atomic_t askedToEnd = 0;

void OnSignal(int) {
  askedToEnd = 1;
  eventfd_write(wakeUp, 1);
}

} // namespace

ServerDesktop::ServerDesktop() {
  printers.cancel = true;
  wakeUp = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  epoll_event wanted{};
  // The counter is never read, so without EPOLLET each later wait would return at once.
  wanted.events = EPOLLIN | EPOLLET;
  epoll_ctl(network.descriptor(), EPOLL_CTL_ADD, wakeUp, &wanted); // no socket has its number, 0
  struct sigaction action {};
  action.sa_handler = OnSignal;
  action.sa_flags = static_cast<int>(SA_RESETHAND); // the second one does what it does by itself
  sigaction(SIGINT, &action, nullptr);
  sigaction(SIGTERM, &action, nullptr);
}

ServerDesktop::~ServerDesktop() {
  // The handlers go first, or a late signal would write to a closed descriptor.
  std::signal(SIGINT, SIG_DFL);
  std::signal(SIGTERM, SIG_DFL);
  close(wakeUp);
}

std::shared_ptr<Desktop> OpenServerDesktop() {
  const auto server = std::make_shared<ServerDesktop>();
  // Points to the interface but owns the whole server, which lives as long as the pointer does.
  return {server, &server->interface};
}

bool ServerLoop::pause(int milliseconds) {
  sockets_.collect(milliseconds);
  if (askedToEnd) {
    askedToEnd = 0;
    post(CloseAsked{frame});
  }
  return true;
}

long ServerLoop::milliseconds() { return ThisMachine::clock(); }

void NoDialogs::error(Bytes text) { std::cerr << ToUtf8(text) << std::endl; }

Answer NoDialogs::ask(Bytes question) {
  std::cerr << ToUtf8(question) << " (nobody is here to answer)" << std::endl;
  return Answer::cancel;
}

} // namespace desk
