// The rules of the message loop, the same with and without a screen: events wait in one queue and are handed out in
// its order. Where they come from is the business of each desktop.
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
  void post(Event event) override; // what says no more than one that waits already is left out
  void quit() override { ended_ = true; }

  bool ended() const { return ended_; }             // quit was called
  void restart() { ended_ = false; }                // for the next run of a program
  void handleWaiting();                             // as run does, until nothing is left
  void forget(WindowId window);                     // the window is gone, and what waits for it
  void converse(const std::function<bool()> &done); // while a dialog is open, also one that is opened after quit

protected:
  // Takes in what has happened. When nothing did it lets time pass, at most so long (0: only looks, -1: no limit).
  // False when nothing will ever come.
  virtual bool pause(int milliseconds) = 0;
  virtual long milliseconds() = 0;
  virtual bool due(const SocketEvent &) = 0; // false: its socket is closed
  // Whom a key belongs to is known only when its turn comes: what was typed ahead goes to the field opened since.
  virtual WindowId focused() { return 0; }
  virtual bool edit(const KeyDown &, const Typed *) { return false; } // the control with the focus took the key
  virtual void handled(const Event &) {}                              // the program has had its say

  Program *program_ = nullptr;

private:
  // As in Loop: run looks at keys and mouse first and settles after each event. The others leave keys for later, so
  // that none slips past the program's rules, and a wait leaves sizes and repaints: they may need what it waits for.
  enum class Rule { run, converse, wait, sockets };
  // A key goes together with its character, or a loop that the key starts would take that for a new one.
  struct Next {
    Event event;
    std::optional<Typed> character;
  };
  static bool allows(Rule, const Event &);
  Next take(std::deque<Event>::iterator);
  void deliver(const Next &, Rule);
  bool handOut(Rule);         // false: nothing waits
  bool step(Rule, int limit); // false: nothing will ever come
  bool waitBy(Rule, const std::function<bool()> &done, int limit);

  bool ended_ = false;
};

} // namespace desk
