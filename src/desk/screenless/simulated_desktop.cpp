/*
 * Plays the machine, the passing of time and the user for a program under test. Each user action
 * becomes events that `happen` queues together and lets the loop handle before it returns. When
 * the queue runs dry, `pause` decides what comes next: a step from `next`, or a jump of the
 * simulated clock. The count `waits_` tells it whether the program is inside a wait, which matters
 * once real sockets are in use.
 */
#include "desk/screenless/simulated_desktop.h"

#include "desk/paths.h"

#include <algorithm>

namespace desk {

// ---- machine -------------------------------------------------------------------------------------------------------

SimulatedMachine::SimulatedMachine() { setClock(2005, 3, 5); }

void SimulatedMachine::setClock(int year, int month, int day, int hour, int minute, int second) {
  std::tm time{};
  time.tm_year = year - 1900, time.tm_mon = month - 1, time.tm_mday = day;
  time.tm_hour = hour, time.tm_min = minute, time.tm_sec = second;
  // The milliseconds already passed are taken off, as now() adds them again: after 5000 ms,
  // `start_` lies 5 seconds before the time set here, and now() returns exactly that time.
  start_ = timegm(&time) - clock_ / 1000;
}

std::tm SimulatedMachine::now() {
  const std::time_t time = start_ + clock_ / 1000;
  std::tm parts{};
  gmtime_r(&time, &parts);
  return parts;
}

std::filesystem::path SimulatedMachine::localPath(Bytes name) { return LocalPath(name); }

bool SimulatedMachine::startProgram(Bytes commandLine, int &error) {
  // Recorded even if the start is going to fail.
  started.emplace_back(commandLine);
  error = startError;
  return error == 0;
}

int SimulatedMachine::openPort(Bytes name) {
  if (brokenPorts.contains(std::string(name))) return -1;
  openPorts_[++lastPort_] = name;
  // Creates an empty entry, so a test can tell a port that was opened but not written from one
  // that was never opened.
  ports[std::string(name)];
  return lastPort_;
}

bool SimulatedMachine::writePort(int port, Bytes data) {
  const auto open = openPorts_.find(port);
  if (open == openPorts_.end() || brokenPorts.contains(open->second)) return false;
  ports[open->second] += data;
  return true;
}

// ---- loop ----------------------------------------------------------------------------------------------------------

bool SimulatedLoop::pause(int milliseconds) {
  if (realSockets) realSockets->collect(waits_ > 0 ? milliseconds : 0);
  // The simulated clock has to follow the real wait, or it would stand still meanwhile. A negative
  // time sets no limit and must not turn the clock back.
  if (realSockets && waits_ > 0 && waiting.empty()) machine_.sleep(std::max(milliseconds, 0));
  // While the program waits for a real connection, the simulated user does nothing.
  if (milliseconds == 0 || (realSockets && waits_ > 0)) return true;
  if (!next.empty()) {
    // Taken off the list before the call, as the step may run the loop again, which then has to
    // find the following step.
    const auto step = std::move(next.front());
    next.pop_front();
    step();
    return true;
  }
  // No step is left and there is no time limit, so nothing can end this pause.
  if (milliseconds < 0) return false;
  machine_.sleep(milliseconds);
  return true;
}

bool SimulatedLoop::wait(const std::function<bool()> &done, int milliseconds) {
  waits_++;
  const bool came = QueueLoop::wait(done, milliseconds);
  waits_--;
  // Only a wait with 0 milliseconds fails the test, and not if the loop has ended. Other waits may
  // run out, and the caller gets false.
  if (!came && milliseconds == 0 && !ended()) throw UnexpectedInTest("the program waits for what will never come");
  return came;
}

bool SimulatedLoop::waitForSockets(const std::function<bool()> &done, int milliseconds) {
  waits_++;
  const bool came = QueueLoop::waitForSockets(done, milliseconds);
  waits_--;
  return came;
}

bool SimulatedLoop::poll() {
  // With 2, two calls count down and the third returns true. The counter is then -1, so this
  // happens once.
  if (breakAfter >= 0 && breakAfter-- == 0) return true;
  return (whilePolled && whilePolled()) || QueueLoop::poll();
}

// ---- what a user does ----------------------------------------------------------------------------------------------

void SimulatedDesktop::happen(std::vector<Event> events) {
  for (Event &event : events) loop.post(std::move(event));
  loop.handleWaiting();
}

void SimulatedDesktop::type(Bytes text, bool ctrl) {
  for (const char letter : text) {
    const auto code = static_cast<unsigned char>(letter);
    const bool capital = letter >= 'A' && letter <= 'Z';
    const char key = letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 32) : letter;
    // Ctrl keeps the low five bits: `c` is 99 and becomes 3.
    const auto character = static_cast<unsigned char>(ctrl ? code & 31 : code);
    // The current window is looked up again for each letter, as the letter before may have changed
    // it.
    happen({KeyDown{windows.current(), Key::character, key, capital, ctrl},
            Typed{windows.current(), character, capital, ctrl}});
  }
}

void SimulatedDesktop::press(Key key, bool shift, bool ctrl) {
  const WindowId window = windows.current();
  const unsigned char character = key == Key::escape  ? 27
                                  : key == Key::tab   ? 9
                                  : key == Key::enter ? (ctrl ? 10 : 13)
                                                      : 0;
  if (character)
    happen({KeyDown{window, key, 0, shift, ctrl}, Typed{window, character, shift, ctrl}});
  else
    happen({KeyDown{window, key, 0, shift, ctrl}});
}

void SimulatedDesktop::backspace() { happen({KeyDown{windows.current(), Key::none}, Typed{windows.current(), 8}}); }

// Clicks into a window. If an editor is there, the click goes to the editor, and its caret moves to that letter.
void SimulatedDesktop::click(WindowId window, Point at, bool shift, bool ctrl) {
  ControlId editor = 0;
  if (const auto *found = windows.find(window, ScreenlessControl::editor); found && found->box.contains(at)) {
    constexpr int letterWidth = 6;
    // If the box starts at 10, a click at 35 gives 25 / 6 = 4, the place after the fourth letter.
    // Clicks beyond the text give its end.
    const int place = std::min((at.x - found->box.left) / letterWidth, static_cast<int>(found->text.size()));
    windows.select(editor = found->id, place, place);
  }
  happen(
      {Mouse{window, Mouse::press, at, shift, ctrl, editor}, Mouse{window, Mouse::release, at, shift, ctrl, editor}});
}

void SimulatedDesktop::doubleClick(WindowId window, Point at) {
  click(window, at);
  happen({Mouse{window, Mouse::doubleClick, at}, Mouse{window, Mouse::release, at}});
}

void SimulatedDesktop::clickText(WindowId window, Bytes text) {
  const auto at = windows.surface(window).find(text);
  if (!at) throw UnexpectedInTest("the window does not show \"" + std::string(text) + "\"");
  // Adds 3 for each letter and 6 downwards, which is the middle of a text in a font 12 high:
  // letters are then 6 wide.
  click(window, {at->x + static_cast<int>(text.size()) * 3, at->y + 6});
}

void SimulatedDesktop::choose(Bytes label) {
  const int number = menus.commandOf(label);
  if (!number) throw UnexpectedInTest("the menus offer no \"" + std::string(label) + "\"");
  command(number);
}

void SimulatedDesktop::command(int number) { happen({Command{number}}); }

void SimulatedDesktop::chooseLine(ControlId id, Bytes line) {
  ScreenlessControl &list = windows.control(id);
  const auto found = std::find(list.lines.begin(), list.lines.end(), line);
  if (found == list.lines.end()) throw UnexpectedInTest("the list has no line \"" + std::string(line) + "\"");
  // Set before the clicks, as they all go to the corner of the list and do not tell which line is
  // meant.
  list.selected = static_cast<int>(found - list.lines.begin());
  const Point at = {list.box.left + 1, list.box.top + 1};
  const WindowId window = list.window; // copied, as the click may close the window
  for (const auto kind : {Mouse::press, Mouse::release, Mouse::doubleClick, Mouse::release})
    happen({Mouse{.window = window, .kind = kind, .at = at, .control = id}});
}

void SimulatedDesktop::closeWindow(WindowId window) { happen({CloseAsked{window}}); }

void SimulatedDesktop::scroll(ControlId bar, ScrollStep step, int position) {
  happen({Scrolled{windows.control(bar).window, bar, step, position}});
}

} // namespace desk
