/*
 * Hands waiting events to the program one at a time. run() and wait() call pause() only when their
 * rule leaves nothing to hand out, while poll() looks once and returns. An event leaves the queue
 * before the program gets it, so a handler can start a loop of its own without meeting it again.
 * After quit() nothing more is delivered.
 */
#include "desk/fake/queue_loop.h"

#include <algorithm>

namespace desk {

// A character belongs to the key only if it stands directly behind it. Of KeyDown, Typed, Mouse,
// the first two leave together; with a Repaint between them, the character stays and comes by
// itself.
QueueLoop::Next QueueLoop::take(std::deque<Event>::iterator event) {
  Next next{std::move(*event), {}};
  event = waiting.erase(event);
  if (std::holds_alternative<KeyDown>(next.event) && event != waiting.end())
    if (const auto *typed = std::get_if<Typed>(&*event)) {
      next.character = *typed;
      waiting.erase(event);
    }
  return next;
}

std::optional<QueueLoop::Next> QueueLoop::take(Rule rule) {
  const auto event = std::find_if(waiting.begin(), waiting.end(), [&](const Event &event) {
    return rule == Rule::run || !(std::holds_alternative<Repaint>(event) || std::holds_alternative<KeyDown>(event) ||
                                  std::holds_alternative<Typed>(event));
  });
  if (event == waiting.end()) return {};
  return take(event);
}

// Whoever takes the key, preview() or edit(), takes its character too. Under Rule::wait, preview()
// is not asked.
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
  const std::optional<Next> next = take(rule);
  if (!next) return false;
  if (!program_) return true;
  deliver(*next, rule);
  if (rule == Rule::run) program_->settled();
  return true;
}

void QueueLoop::handleWaiting() {
  while (!ended_ && handOut(Rule::run)) {
  }
}

void QueueLoop::run(const std::function<bool()> &done) {
  while (!ended_ && !done())
    if (!handOut(Rule::run) && !pause(-1)) return;
}

bool QueueLoop::wait(const std::function<bool()> &done, int limit) {
  const long end = milliseconds() + limit;
  while (!done()) {
    // A limit of 0 or less never runs out. With a limit of 500 and 200 milliseconds gone, pause()
    // gets 300.
    const long left = end - milliseconds();
    if (ended_ || (limit > 0 && left <= 0)) return false;
    if (!handOut(Rule::wait) && !pause(limit > 0 ? static_cast<int>(left) : -1)) return false;
  }
  return true;
}

bool QueueLoop::poll() {
  pause(0);
  // Escape is found even behind other events and is removed without reaching the program; the
  // others stay for later.
  const auto escape = std::find_if(waiting.begin(), waiting.end(), [](const Event &event) {
    const auto *key = std::get_if<KeyDown>(&event);
    return key && key->key == Key::escape;
  });
  if (escape != waiting.end()) {
    take(escape);
    return true;
  }
  // What comes in meanwhile is for the next call, or a busy peer could hold up the job.
  for (std::size_t left = waiting.size(); left > 0 && !ended_; left--) {
    // Keys and repaints are in the count but stay in the queue, so this can find nothing before
    // the count is used up.
    const std::optional<Next> next = take(Rule::wait);
    if (!next) break;
    if (program_) deliver(*next, Rule::wait);
  }
  return false;
}

void QueueLoop::forget(WindowId window) {
  std::erase_if(waiting, [&](const Event &event) {
    return std::visit(
        [&](const auto &kind) {
          if constexpr (
              requires { kind.window; } && !requires { kind.before; })
            return kind.window == window;
          return false; // that another window became current is still news
        },
        event);
  });
}

} // namespace desk
