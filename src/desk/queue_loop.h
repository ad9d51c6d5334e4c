// The message loop of all desktops: events wait in one queue and are handled in order. Each desktop overrides `pause`
// to collect its events.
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
  bool waitForSockets(const std::function<bool()> &done, int milliseconds) override;
  bool poll() override;
  void post(Event event) override; // drops an event that tells nothing new, such as a second Repaint
  void quit() override { ended_ = true; }

  bool ended() const { return ended_; }             // quit was called
  void restart() { ended_ = false; }                // so that a test can run the program again
  void handleWaiting();                             // handles events as run does, until none is left
  void forget(WindowId window);                     // the window is closed: drops its events
  void converse(const std::function<bool()> &done); // the loop while a dialog is open; works also after quit()

protected:
  // Collects new events into the queue. When there are none, waits for them, at most for `milliseconds` (0: not at all,
  // -1: no limit). Returns false when no event can come any more.
  virtual bool pause(int milliseconds) = 0;
  virtual long milliseconds() = 0;
  virtual bool due(const SocketEvent &) = 0; // false: ignore the event, as its socket is closed
  // Returns the window that gets the next key.
  virtual WindowId focused() { return 0; }
  virtual bool edit(const KeyDown &, const Typed *) { return false; } // true: the control with the focus took the key
  virtual void handled(const Event &) {}                              // called when the program has handled the event

  Program *program_ = nullptr;

private:
  // Which events a loop handles:
  // - `run`: all events
  // - `converse`: all except keys
  // - `wait`: all except keys, Resized and Repaint, as the data to paint may not have come yet
  // - `sockets`: only socket events
  enum class Rule { run, converse, wait, sockets };
  // An event from the queue. If it is a KeyDown, `character` is what the user has typed with this key.
  struct Next {
    Event event;
    std::optional<Typed> character;
  };
  static bool allows(Rule, const Event &);
  Next take(std::deque<Event>::iterator);
  void deliver(const Next &, Rule);
  bool handOut(Rule);         // false: there was no event
  bool step(Rule, int limit); // false: no event will ever come
  bool waitBy(Rule, const std::function<bool()> &done, int limit);

  bool ended_ = false;
};

} // namespace desk
