// The loop of a desktop without a screen: events wait in one queue and are handed out in its order.
#pragma once

#include "desk/desktop.h"

#include <deque>

namespace desk {

class QueueLoop : public Loop {
public:
  std::deque<Event> waiting;

  void serve(Program *program) override { program_ = program; }
  void run(const std::function<bool()> &done) override;
  bool wait(const std::function<bool()> &done, int milliseconds) override;
  bool poll() override;
  void post(Event event) override { waiting.push_back(std::move(event)); }
  void quit() override { ended_ = true; }

  bool ended() const { return ended_; } // quit was called
  void handleWaiting();                 // as run does, until nothing is left
  void forget(WindowId window);         // the window is gone, and what waits for it

protected:
  // Nothing waits: lets time pass until something does, at most so long (0: only looks, -1: no limit). False when
  // nothing will ever come.
  virtual bool pause(int milliseconds) = 0;
  virtual long milliseconds() = 0;
  virtual bool due(const SocketEvent &) = 0;                          // false: its socket is closed
  virtual bool edit(const KeyDown &, const Typed *) { return false; } // the control with the focus took the key

private:
  // As in Loop: run looks at keys and mouse first and settles after each event. The others leave repaints and keys
  // for later, so that no key slips past the program's rules.
  enum class Rule { run, wait };
  // A key goes together with its character, or a loop that the key starts would take that for a new one.
  struct Next {
    Event event;
    std::optional<Typed> character;
  };
  std::optional<Next> take(Rule);
  Next take(std::deque<Event>::iterator);
  void deliver(const Next &, Rule);
  bool handOut(Rule); // false: nothing waits

  Program *program_ = nullptr;
  bool ended_ = false;
};

} // namespace desk
