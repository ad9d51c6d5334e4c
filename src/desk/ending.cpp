#include "desk/ending.h"

#include <csignal>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <utility>

namespace desk {
namespace {

int wakeUp = -1;
volatile std::sig_atomic_t asked = 0;

void OnSignal(int) {
  asked = 1;
  eventfd_write(wakeUp, 1);
}

} // namespace

EndRequests::EndRequests(int epoll) {
  wakeUp = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  epoll_event wanted{};
  wanted.events = EPOLLIN | EPOLLET;
  epoll_ctl(epoll, EPOLL_CTL_ADD, wakeUp, &wanted);
  struct sigaction action {};
  action.sa_handler = OnSignal;
  action.sa_flags = static_cast<int>(SA_RESETHAND);
  sigaction(SIGINT, &action, nullptr);
  sigaction(SIGTERM, &action, nullptr);
  // Closing a terminal gives two SIGHUP: one from the shell, one from the system. The second one must not end the
  // program at once, so the handler stays set (no SA_RESETHAND).
  action.sa_flags = SA_RESTART;
  struct sigaction before {};
  sigaction(SIGHUP, nullptr, &before);
  if (before.sa_handler != SIG_IGN) sigaction(SIGHUP, &action, nullptr); // stays ignored under nohup
}

EndRequests::~EndRequests() {
  std::signal(SIGINT, SIG_DFL);
  std::signal(SIGTERM, SIG_DFL);
  close(wakeUp);
}

bool EndRequests::take() {
  const bool came = asked;
  asked = 0;
  return came;
}

} // namespace desk
