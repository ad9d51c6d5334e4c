// The message loop: Qt's events become the program's events, wait in one queue and are handed out from there.
//
// The program never runs inside a handler of Qt. So it may wait, ask questions and close windows at any point, and
// whatever it deletes is not in use.
#pragma once

#include "desk/desktop.h"
#include "desk/sockets.h"

#include <QKeyEvent>

#include <chrono>
#include <deque>
#include <memory>

namespace desk {

struct Keystroke {
  KeyDown down;
  std::optional<unsigned char> character;
  std::shared_ptr<QKeyEvent> event; // null: text from an input method
};

// Whom a key belongs to is known only when its turn comes: what was typed ahead goes to the field opened since.
class Keyboard {
public:
  virtual ~Keyboard() = default;
  virtual WindowId window() = 0;               // with the focus
  virtual bool control(const Keystroke &) = 0; // given to the control with the focus; false: there is none
};

class QtLoop final : public Loop {
public:
  QtLoop();

  void serve(Program *program) override { program_ = program; }
  void run(const std::function<bool()> &done) override;
  bool wait(const std::function<bool()> &done, int milliseconds) override;
  bool poll() override;
  void post(Event) override;
  void quit() override { quit_ = true; }

  // For the layer itself.
  Sockets sockets{*this};
  Keyboard *keyboard = nullptr;
  void post(Keystroke);
  void post(std::function<void()>); // something of the layer's own, when the events before it are handled
  void forget(WindowId);            // it was closed: its events are no longer told
  void converse(const std::function<bool()> &done); // while a dialog is open; also after quit

private:
  using Item = std::variant<Event, Keystroke, std::function<void()>>;
  // What a loop hands out: keys only with preview, so none slips past the program's rules; they wait for run.
  enum class Kind { main, dialog, wait };

  static bool belongsTo(Kind, const Item &);
  void step(Kind);    // waits until something happened
  bool handOut(Kind); // one item; false: nothing for this kind of loop
  void tell(const Event &, Kind);
  void tell(const Keystroke &);

  Program *program_ = nullptr;
  std::deque<Item> queue_;
  bool quit_ = false;
  std::chrono::steady_clock::time_point polled_{};
};

} // namespace desk
