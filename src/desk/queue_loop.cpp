#include "desk/queue_loop.h"

#include <algorithm>

namespace desk {
namespace {

WindowId WindowOf(const Event &event) {
  return std::visit(
      [](const auto &kind) {
        if constexpr (requires { kind.window; }) return kind.window;
        return WindowId{0};
      },
      event);
}

bool IsMove(const Event &event) {
  const auto *mouse = std::get_if<Mouse>(&event);
  return mouse && mouse->kind == Mouse::move;
}

// Events that only say that something has changed. If one is in the queue, a second one for the same window is dropped.
bool TellsAChange(const Event &event) {
  return std::holds_alternative<Repaint>(event) || std::holds_alternative<Resized>(event) ||
         std::holds_alternative<StateChanged>(event) || std::holds_alternative<CloseAsked>(event);
}

} // namespace

// ---- the queue -----------------------------------------------------------------------------------------------------

void QueueLoop::post(Event event) {
  if (!waiting.empty() && IsMove(event) && IsMove(waiting.back())) waiting.pop_back();
  const bool known = TellsAChange(event) && std::any_of(waiting.begin(), waiting.end(), [&](const Event &other) {
                       return other.index() == event.index() && WindowOf(other) == WindowOf(event);
                     });
  if (!known) waiting.push_back(std::move(event));
}

// Drops the events of a window, except Activated: the program must still learn that the current window has changed.
void QueueLoop::forget(WindowId window) {
  std::erase_if(waiting, [&](const Event &event) {
    return WindowOf(event) == window && !std::holds_alternative<Activated>(event);
  });
}

bool QueueLoop::allows(Rule rule, const Event &event) {
  if (rule == Rule::run) return true;
  if (rule == Rule::sockets) return std::holds_alternative<SocketEvent>(event);
  if (std::holds_alternative<KeyDown>(event) || std::holds_alternative<Typed>(event)) return false;
  return rule == Rule::converse || !(std::holds_alternative<Repaint>(event) || std::holds_alternative<Resized>(event));
}

QueueLoop::Next QueueLoop::take(std::deque<Event>::iterator event) {
  Next next{std::move(*event), {}};
  event = waiting.erase(event);
  auto *key = std::get_if<KeyDown>(&next.event);
  if (!key) return next;
  // A key that was typed ahead goes to the window that has the focus now.
  key->window = focused();
  if (event == waiting.end()) return next;
  // Takes out the key's character as well. Otherwise a window that the key opens would get this character.
  if (const auto *typed = std::get_if<Typed>(&*event)) {
    next.character = *typed;
    next.character->window = key->window;
    waiting.erase(event);
  }
  return next;
}

// ---- handing out ---------------------------------------------------------------------------------------------------

void QueueLoop::deliver(const Next &next, Rule rule) {
  const auto &[event, character] = next;
  const auto taken = [&](const Event &offered) { return rule == Rule::run && program_->preview(offered); };
  if (const auto *key = std::get_if<KeyDown>(&event)) {
    if (taken(event) || (character && taken(*character))) return;
    if (edit(*key, character ? &*character : nullptr)) return;
    program_->handle(event);
    if (character) program_->handle(*character);
    return;
  }
  if (const auto *mouse = std::get_if<Mouse>(&event); mouse && (taken(event) || mouse->control)) return;
  if (const auto *news = std::get_if<SocketEvent>(&event); news && !due(*news)) return;
  program_->handle(event);
}

bool QueueLoop::handOut(Rule rule) {
  const auto event = std::find_if(waiting.begin(), waiting.end(), [&](const Event &e) { return allows(rule, e); });
  if (event == waiting.end()) return false;
  const Next next = take(event);
  if (!program_) return true;
  deliver(next, rule);
  handled(next.event);
  if ((rule == Rule::run || rule == Rule::converse) && program_) program_->settled();
  return true;
}

void QueueLoop::handleWaiting() {
  while (!ended_ && handOut(Rule::run)) {
  }
}

// ---- loops ---------------------------------------------------------------------------------------------------------

bool QueueLoop::step(Rule rule, int limit) {
  const bool waits = std::any_of(waiting.begin(), waiting.end(), [&](const Event &e) { return allows(rule, e); });
  if (!pause(waits ? 0 : limit)) return false;
  handOut(rule);
  return true;
}

void QueueLoop::run(const std::function<bool()> &done) {
  while (!ended_ && !done() && step(Rule::run, -1)) {
  }
}

void QueueLoop::converse(const std::function<bool()> &done) {
  const bool before = ended_;
  while (ended_ == before && !done() && step(Rule::converse, -1)) {
  }
}

bool QueueLoop::wait(const std::function<bool()> &done, int limit) { return waitBy(Rule::wait, done, limit); }
bool QueueLoop::waitForSockets(const std::function<bool()> &done, int limit) {
  return waitBy(Rule::sockets, done, limit);
}

bool QueueLoop::waitBy(Rule rule, const std::function<bool()> &done, int limit) {
  const long end = milliseconds() + limit;
  while (!done()) {
    const long left = end - milliseconds();
    if (ended_ || (limit > 0 && left <= 0)) return false;
    if (!step(rule, limit > 0 ? static_cast<int>(left) : -1)) return false;
  }
  return true;
}

bool QueueLoop::poll() {
  pause(0);
  const auto escape = std::find_if(waiting.begin(), waiting.end(), [](const Event &event) {
    const auto *key = std::get_if<KeyDown>(&event);
    return key && key->key == Key::escape;
  });
  if (escape != waiting.end()) {
    take(escape);
    return true;
  }
  // Handles only the events that are waiting now. Otherwise poll() would never return while a client sends data all the
  // time, and the job that has called it would not go on.
  for (std::size_t left = waiting.size(); left > 0 && !ended_ && handOut(Rule::wait); left--) {
  }
  return false;
}

} // namespace desk
