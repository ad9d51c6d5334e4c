/*
 * Imitates the window system in memory, so that the program can run in a test. A change of a
 * window is stored first and then posted to `loop_` as an event, so the program hears of it later
 * and not inside its own call. The order of `all` is the stacking order, and current() works out
 * the active window from it instead of keeping a variable. Controls live in one map for all
 * windows and name their window by id, so close() has to remove them itself. The editor functions
 * share one selection, which select() keeps within the text and replaceSelection() relies on.
 */
#include "desk/screenless/windows.h"

#include "desk/screenless/unexpected.h"

#include <algorithm>

namespace desk {
namespace {

constexpr int editorLimit = 255;
constexpr Box frameArea = {0, 0, 1024, 700}, upperArea = {0, 0, 1024, 32};

Box SizeOf(const Box &place) { return {0, 0, place.width(), place.height()}; }

} // namespace

ScreenlessWindows::ScreenlessWindows(QueueLoop &loop)
    : loop_(loop), nowhere_{0, {}, {}, ScreenlessSurface(0, 0, true), {}} {
  // These three stay out of `all`, so closeFrame(), raise(), current() and titled() pass them
  // over, while findWindow() still finds them. Their areas start at 0, 0, so right and bottom
  // serve as width and height. The lower bar has the upper bar's size until openFrame() sets its
  // own height.
  for (const auto &[id, place] : {std::pair(frame, frameArea), {upperBar, upperArea}, {lowerBar, upperArea}})
    fixed_.push_back(std::make_unique<ScreenlessWindow>(
        ScreenlessWindow{id, {}, place, ScreenlessSurface(place.right, place.bottom, true, Colour::lightGrey), {}}));
}

// ---- finding -------------------------------------------------------------------------------------------------------

ScreenlessWindow *ScreenlessWindows::findWindow(WindowId id) {
  for (const auto *list : {&all, &fixed_})
    for (const auto &window : *list)
      if (window->id == id) return window.get();
  return nullptr;
}

ScreenlessWindow &ScreenlessWindows::at(WindowId id) {
  ScreenlessWindow *found = findWindow(id);
  return found ? *found : nowhere_;
}

ScreenlessWindow &ScreenlessWindows::window(WindowId id) {
  if (ScreenlessWindow *found = findWindow(id)) return *found;
  throw UnexpectedInTest("there is no window " + std::to_string(id));
}

ScreenlessControl &ScreenlessWindows::atControl(ControlId id) {
  const auto found = controls.find(id);
  // The dummy is emptied at each miss, so nothing written to it by an earlier call can be read
  // back.
  return found == controls.end() ? nothing_ = {} : found->second;
}

ScreenlessControl &ScreenlessWindows::control(ControlId id) {
  if (controls.contains(id)) return controls[id];
  throw UnexpectedInTest("there is no control " + std::to_string(id));
}

ScreenlessWindow *ScreenlessWindows::titled(Bytes title) {
  for (const auto &window : all)
    if (window->title == title) return window.get();
  return nullptr;
}

ScreenlessControl *ScreenlessWindows::find(WindowId window, ScreenlessControl::Kind kind) {
  // The map is sorted by id and ids only grow, so the first match is the control that was added
  // earliest.
  for (auto &[id, control] : controls)
    if (control.window == window && control.kind == kind) return &control;
  return nullptr;
}

// ---- windows -------------------------------------------------------------------------------------------------------

void ScreenlessWindows::openFrame(Bytes title, int lowerBarHeight) {
  frameOpen = true;
  setTitle(frame, title);
  at(lowerBar).surface.resize(frameArea.right, lowerBarHeight);
  at(lowerBar).place.bottom = lowerBarHeight;
}

// Reads the last window anew in each round, because close() may also remove windows that the
// closed one owns.
void ScreenlessWindows::closeFrame() {
  while (!all.empty()) close(all.back()->id);
  frameOpen = false;
}

WindowId ScreenlessWindows::open(const WindowWish &wish) {
  // current() has to be asked before the new window is in the list, otherwise it would name the
  // new window itself.
  const WindowId before = current(), id = ++lastWindow_;
  const Colour ground = wish.whiteGround ? Colour::white : Colour::lightGrey;
  all.push_back(std::make_unique<ScreenlessWindow>(ScreenlessWindow{
      id, wish, wish.place, ScreenlessSurface(wish.place.width(), wish.place.height(), true, ground), {}}));
  // A popup never counts as current, so opening one activates nothing.
  if (wish.kind != WindowKind::popup) loop_.post(Activated{id, before});
  askRepaint(id);
  return id;
}

void ScreenlessWindows::close(WindowId id) {
  const WindowId before = current();
  // Takes the window and those it owns directly. Windows owned by an owned window stay.
  const auto goes = [&](const auto &window) { return window->id == id || window->wish.owner == id; };
  if (id <= 0) return;
  // Events and controls are cleared while the windows are still in the list, as their ids are read
  // from it.
  for (const auto &window : all)
    if (goes(window)) {
      loop_.forget(window->id);
      std::erase_if(controls, [&](const auto &entry) { return entry.second.window == window->id; });
    }
  std::erase_if(all, goes);
  if (!controls.contains(focused)) focused = 0;
  // Posted after the removal, so current() is already the window that comes next, or 0 if none is
  // left.
  if (before == id) loop_.post(Activated{current(), 0});
}

Box ScreenlessWindows::client(WindowId id) {
  const ScreenlessWindow &window = at(id);
  // Only the maximised state changes the size: then it is 1024 by 700, whatever `place` says. A
  // minimised window still reports the size of its `place`.
  return SizeOf(window.state == WindowState::maximised ? frameArea : window.place);
}

void ScreenlessWindows::fit(ScreenlessWindow &window) {
  const Box size = client(window.id);
  window.surface.resize(size.right, size.bottom);
  loop_.post(Resized{window.id});
  askRepaint(window.id);
}

void ScreenlessWindows::resize(WindowId id, int width, int height) {
  ScreenlessWindow &changed = window(id);
  changed.place.right = changed.place.left + width;
  changed.place.bottom = changed.place.top + height;
  fit(changed);
}

void ScreenlessWindows::setState(WindowId id, WindowState state) {
  ScreenlessWindow &window = at(id);
  // The new state is stored before fit() runs, because client() derives the size from it. Setting
  // the same state again posts nothing, and neither does a window that is not found.
  if (std::exchange(window.state, state) == state || &window == &nowhere_) return;
  loop_.post(StateChanged{id});
  fit(window);
}

void ScreenlessWindows::raise(WindowId id) {
  const WindowId before = current();
  const auto found = std::find_if(all.begin(), all.end(), [&](const auto &window) { return window->id == id; });
  if (found == all.end()) return;
  // Moves the window to the end and keeps the order of the others: with 1, 2, 3, raising 1 gives
  // 2, 3, 1. Raising a popup, or the window that is already current, posts no event.
  std::rotate(found, found + 1, all.end());
  if (current() != before) loop_.post(Activated{current(), before});
}

WindowId ScreenlessWindows::current() {
  for (auto window = all.rbegin(); window != all.rend(); ++window)
    if ((*window)->wish.kind != WindowKind::popup) return (*window)->id;
  return 0;
}

void ScreenlessWindows::askRepaint(WindowId id) { loop_.post(Repaint{id}); }

// ---- controls ------------------------------------------------------------------------------------------------------

ControlId ScreenlessWindows::add(ScreenlessControl control) {
  control.id = ++lastControl_;
  controls[lastControl_] = std::move(control);
  return lastControl_;
}

ControlId ScreenlessWindows::addEditor(WindowId window, const Box &box, const Font &, bool masked) {
  return add({.kind = ScreenlessControl::editor, .window = window, .box = box, .masked = masked});
}
ControlId ScreenlessWindows::addList(WindowId window, const Box &box, const Font &) {
  return add({.kind = ScreenlessControl::list, .window = window, .box = box});
}
ControlId ScreenlessWindows::addScrollBar(WindowId window, const Box &box) {
  return add({.kind = ScreenlessControl::scrollBar, .window = window, .box = box});
}
ControlId ScreenlessWindows::addButton(WindowId window, const Box &box, Bytes label) {
  return add({.kind = ScreenlessControl::button, .window = window, .box = box, .text = std::string(label)});
}

void ScreenlessWindows::remove(ControlId id) {
  controls.erase(id);
  if (focused == id) focused = 0;
}

void ScreenlessWindows::focus(ControlId id) {
  if (controls.contains(id)) focused = id;
}

void ScreenlessWindows::setText(ControlId id, Bytes text) {
  ScreenlessControl &editor = atControl(id);
  // An editor holds at most 255 bytes. The rest is cut off silently, and the caret goes to the
  // start.
  editor.text = text.substr(0, editorLimit);
  editor.from = editor.to = 0;
}

void ScreenlessWindows::select(ControlId id, int from, int to) {
  ScreenlessControl &editor = atControl(id);
  const int length = static_cast<int>(editor.text.size());
  // A negative `to` means the end of the text. The end is settled first, as it limits the start:
  // in a text of 5 bytes, 0 and -1 select everything, while 7 and 9 both become 5, a caret at the
  // end.
  editor.to = to < 0 ? length : std::min(to, length);
  editor.from = std::clamp(from, 0, editor.to);
}

void ScreenlessWindows::replaceSelection(ControlId id, Bytes text) {
  ScreenlessControl &editor = atControl(id);
  const std::size_t selected = static_cast<std::size_t>(editor.to - editor.from);
  // Inserts only what fits once the selection is gone. With 250 bytes, 10 of them selected, there
  // is room for 255 - 240 = 15. The caret ends up behind the inserted part.
  text = text.substr(0, editorLimit - (editor.text.size() - selected));
  editor.text.replace(static_cast<std::size_t>(editor.from), selected, text);
  editor.from = editor.to = editor.from + static_cast<int>(text.size());
}

void ScreenlessWindows::setLines(ControlId id, const std::vector<std::string> &lines) {
  ScreenlessControl &list = atControl(id);
  list.lines = lines;
  list.selected = -1;
}

void ScreenlessWindows::insertLine(ControlId id, int at, Bytes line) {
  auto &lines = atControl(id).lines;
  const int count = static_cast<int>(lines.size());
  // A negative position, or one past the end, appends the line.
  lines.insert(lines.begin() + (at < 0 ? count : std::min(at, count)), std::string(line));
}

std::string ScreenlessWindows::line(ControlId id, int n) {
  const auto &lines = atControl(id).lines;
  return n >= 0 && n < static_cast<int>(lines.size()) ? lines[static_cast<std::size_t>(n)] : std::string();
}

void ScreenlessWindows::setScroll(ControlId id, int largest, int position) {
  ScreenlessControl &bar = atControl(id);
  // A negative argument leaves its value as it is. The position is clamped afterwards in any case,
  // so a smaller range pulls it along: at position 8, a new largest value of 5 with position -1
  // gives 5.
  if (largest >= 0) bar.largest = std::max(largest, 1);
  if (position >= 0) bar.position = position;
  bar.position = std::clamp(bar.position, 1, bar.largest);
}

bool ScreenlessWindows::edit(const KeyDown &key, const Typed *typed) {
  // Takes the first editor of the key's window, whichever control has the focus.
  ScreenlessControl *found = find(key.window, ScreenlessControl::editor);
  if (!found) return false;
  ScreenlessControl &editor = *found;
  const bool nothingSelected = editor.from == editor.to;
  const int length = static_cast<int>(editor.text.size());
  // Clamps before calling select(), which would take -1 as the end of the text: Left at the start
  // would otherwise jump to the end.
  const auto caret = [&](int place) { select(editor.id, std::clamp(place, 0, length), std::clamp(place, 0, length)); };
  if (typed && typed->character == 8) {
    // Without a selection, first selects the byte before the caret, so that deleting is the same
    // as replacing a selection with nothing. At the start nothing is selected and nothing changes.
    if (nothingSelected) editor.from = std::max(editor.from - 1, 0);
    replaceSelection(editor.id, "");
  } else if (typed && typed->character >= ' ') {
    replaceSelection(editor.id, std::string(1, static_cast<char>(typed->character)));
  } else if (key.key == Key::del) {
    if (nothingSelected) editor.to = std::min(editor.to + 1, length);
    replaceSelection(editor.id, "");
  } else if (key.key == Key::left) {
    caret(editor.from - 1);
  } else if (key.key == Key::right) {
    caret(editor.to + 1);
  } else if (key.key == Key::home) {
    caret(0);
  } else if (key.key == Key::end) {
    caret(length);
  }
  // Also true when the key changed nothing, since an editor was there to take it.
  return true;
}

} // namespace desk
