#include "desk/qt/loop.h"

#include <QCoreApplication>
#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QTimer>

#include <algorithm>

namespace desk {
namespace {

// The window that an event belongs to; 0: none.
WindowId WindowOf(const Event &event) {
  return std::visit(
      [](const auto &e) {
        if constexpr (requires { e.window; })
          return e.window;
        else
          return 0;
      },
      event);
}

// An event that tells only that something changed is told once for many.
bool SaysTheSame(const Event &a, const Event &b) {
  if (a.index() != b.index() || WindowOf(a) != WindowOf(b)) return false;
  return std::holds_alternative<Repaint>(a) || std::holds_alternative<Resized>(a) ||
         std::holds_alternative<StateChanged>(a) || std::holds_alternative<CloseAsked>(a);
}

bool IsMove(const Event &event) {
  const auto *mouse = std::get_if<Mouse>(&event);
  return mouse && mouse->kind == Mouse::move;
}

} // namespace

QtLoop::QtLoop() {
  auto *notifier = new QSocketNotifier(sockets.descriptor(), QSocketNotifier::Read, qApp);
  QObject::connect(notifier, &QSocketNotifier::activated, notifier, [this] { sockets.collect(); });
  // Whoever logs off waits for the answer: the program asks its questions now.
  QObject::connect(
      qGuiApp, &QGuiApplication::commitDataRequest, qGuiApp,
      [this](QSessionManager &session) {
        if (program_ && session.allowsInteraction() && !program_->mayEndSession()) session.cancel();
        session.release();
      },
      Qt::DirectConnection);
}

// ---- the queue ----------------------------------------------------------------------------------------------------

void QtLoop::post(Event event) {
  if (!queue_.empty())
    if (auto *last = std::get_if<Event>(&queue_.back()); last && IsMove(*last) && IsMove(event)) {
      *last = std::move(event);
      return;
    }
  for (const Item &item : queue_)
    if (const auto *waiting = std::get_if<Event>(&item); waiting && SaysTheSame(*waiting, event)) return;
  queue_.emplace_back(std::move(event));
}

// A key that is held down repeats faster than some pages can be shown: one waits, no more.
void QtLoop::post(Keystroke key) {
  const bool repeated = key.event && key.event->isAutoRepeat() && key.character.value_or(0) < ' ';
  for (const Item &item : queue_)
    if (const auto *waiting = std::get_if<Keystroke>(&item);
        repeated && waiting && waiting->event && waiting->event->key() == key.event->key())
      return;
  queue_.emplace_back(std::move(key));
}

void QtLoop::post(std::function<void()> task) { queue_.emplace_back(std::move(task)); }

void QtLoop::forget(WindowId window) {
  std::erase_if(queue_, [&](const Item &item) {
    const auto *event = std::get_if<Event>(&item);
    return event && WindowOf(*event) == window && !std::holds_alternative<Activated>(*event);
  });
}

bool QtLoop::belongsTo(Kind kind, const Item &item) {
  if (kind == Kind::main) return true;
  if (std::holds_alternative<Keystroke>(item)) return false;
  const auto *event = std::get_if<Event>(&item);
  return kind == Kind::dialog || !event || !std::holds_alternative<Repaint>(*event);
}

bool QtLoop::handOut(Kind kind) {
  const auto next = std::find_if(queue_.begin(), queue_.end(), [&](const Item &item) { return belongsTo(kind, item); });
  if (next == queue_.end()) return false;
  const Item item = std::move(*next);
  queue_.erase(next);
  if (const auto *task = std::get_if<std::function<void()>>(&item)) {
    (*task)();
    return true;
  }
  if (!program_) return true;
  if (const auto *key = std::get_if<Keystroke>(&item))
    tell(*key);
  else
    tell(std::get<Event>(item), kind);
  if (kind != Kind::wait && program_) program_->settled();
  return true;
}

void QtLoop::tell(const Event &event, Kind kind) {
  if (const auto *news = std::get_if<SocketEvent>(&event); news && !sockets.due(*news)) return;
  const auto *mouse = std::get_if<Mouse>(&event);
  if (mouse && kind == Kind::main && program_->preview(event)) return;
  if (mouse && mouse->control) return;
  program_->handle(event);
}

// First the key, then its character, each to the program's preview; what is left belongs to the control with the
// focus or, when there is none, to the window.
void QtLoop::tell(const Keystroke &key) {
  KeyDown down = key.down;
  down.window = keyboard->window();
  if (key.event && program_->preview(down)) return;
  if (key.character) {
    const Typed typed{keyboard->window(), *key.character, down.shift, down.ctrl};
    if (program_->preview(typed) || keyboard->control(key)) return;
    if (key.event) program_->handle(down);
    program_->handle(typed);
  } else if (!keyboard->control(key)) {
    program_->handle(down);
  }
}

// ---- loops --------------------------------------------------------------------------------------------------------

void QtLoop::step(Kind kind) {
  const bool waiting =
      std::any_of(queue_.begin(), queue_.end(), [&](const Item &item) { return belongsTo(kind, item); });
  QCoreApplication::processEvents(waiting ? QEventLoop::AllEvents : QEventLoop::WaitForMoreEvents);
  handOut(kind);
}

void QtLoop::run(const std::function<bool()> &done) {
  while (!quit_ && !done()) step(Kind::main);
}

bool QtLoop::wait(const std::function<bool()> &done, int milliseconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
  QTimer wakeUp; // makes the limit hold when nothing else happens
  wakeUp.setTimerType(Qt::PreciseTimer);
  if (milliseconds > 0) wakeUp.start(milliseconds);
  while (!done()) {
    if (quit_ || (milliseconds > 0 && std::chrono::steady_clock::now() >= end)) return false;
    step(Kind::wait);
  }
  return true;
}

void QtLoop::converse(const std::function<bool()> &done) {
  const bool quitBefore = quit_;
  while (!done() && quit_ == quitBefore) step(Kind::dialog);
}

bool QtLoop::poll() {
  using namespace std::chrono_literals;
  if (std::chrono::steady_clock::now() - polled_ < 20ms) return false;
  QCoreApplication::processEvents();
  bool escape = false;
  for (std::size_t left = queue_.size(); left > 0 && !escape; left--) {
    const auto found = std::find_if(queue_.begin(), queue_.end(), [](const Item &item) {
      const auto *key = std::get_if<Keystroke>(&item);
      return key && key->down.key == Key::escape;
    });
    escape = found != queue_.end();
    if (escape)
      queue_.erase(found);
    else if (!handOut(Kind::wait))
      break;
  }
  polled_ = std::chrono::steady_clock::now();
  return escape;
}

} // namespace desk
