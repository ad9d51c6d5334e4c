// The event loop on Qt. It converts Qt's events to those of the program, and puts them into a queue.
//
// The program handles them later, when no event handler of Qt is running. So it may wait, ask questions and close
// windows at any point: Qt does not use the deleted window any more.
#pragma once

#include "desk/ending.h"
#include "desk/queue_loop.h"
#include "desk/sockets.h"

namespace desk {

// The functions of QtWindows that the loop needs to handle keys.
class Focus {
public:
  virtual ~Focus() = default;
  virtual WindowId window() = 0;
  virtual bool edit(const KeyDown &, const Typed *) = 0;
  virtual void handled(const Scrolled &) = 0;
};

class QtLoop final : public QueueLoop {
public:
  QtLoop();

  bool poll() override;

  Sockets sockets{*this};
  Focus *focus = nullptr;

private:
  bool pause(int milliseconds) override;
  long milliseconds() override;
  bool due(const SocketEvent &event) override { return sockets.due(event); }
  WindowId focused() override { return focus->window(); }
  bool edit(const KeyDown &key, const Typed *character) override { return focus->edit(key, character); }
  void handled(const Event &event) override {
    if (const auto *scrolled = std::get_if<Scrolled>(&event)) focus->handled(*scrolled);
  }

  EndRequests endRequests_{sockets.descriptor()};
  long polled_ = 0;
};

} // namespace desk
