// Windows and controls without a screen: plain lists that a test reads.
#pragma once

#include "desk/queue_loop.h"
#include "desk/screenless/surface.h"

#include <map>

namespace desk {

struct ScreenlessControl {
  enum Kind { editor, list, scrollBar, button } kind = editor;
  ControlId id = 0;
  WindowId window = 0;
  Box box;
  std::string text; // the text of an editor or the label of a button
  bool masked = false, enabled = true;
  int from = 0, to = 0;           // the selected part of an editor's text
  std::vector<std::string> lines; // the lines of a list
  int selected = -1;
  int largest = 1, position = 1; // of a scroll bar
};

struct ScreenlessWindow {
  WindowId id;
  WindowWish wish;
  Box place; // position and size while neither minimised nor maximised
  ScreenlessSurface surface;
  std::string title;
  WindowState state = WindowState::normal;
};

class ScreenlessWindows : public Windows {
public:
  explicit ScreenlessWindows(QueueLoop &loop);

  std::vector<std::unique_ptr<ScreenlessWindow>> all; // the open windows, the top one last
  std::map<ControlId, ScreenlessControl> controls;
  ControlId focused = 0;
  bool busy = false, frameOpen = false;

  // For tests. If there is no such window or control, the test fails.
  ScreenlessWindow &window(WindowId);
  ScreenlessControl &control(ControlId);
  ScreenlessWindow *titled(Bytes title);                      // null when no window has this title
  ScreenlessControl *find(WindowId, ScreenlessControl::Kind); // the window's first control of this kind; null: none
  void resize(WindowId, int width, int height);               // resizes the window as the user would
  bool edit(const KeyDown &key, const Typed *character);      // false: no text field could take the key

  void openFrame(Bytes title, int lowerBarHeight) override;
  void closeFrame() override;
  WindowId open(const WindowWish &) override;
  void close(WindowId) override;
  void setTitle(WindowId id, Bytes title) override { at(id).title = title; }
  Box place(WindowId id) override { return at(id).place; }
  Box client(WindowId) override;
  WindowState state(WindowId id) override { return at(id).state; }
  void setState(WindowId, WindowState) override;
  void raise(WindowId) override;
  WindowId current() override;
  void arrange(Arrangement) override {}
  void askRepaint(WindowId) override;
  ScreenlessSurface &surface(WindowId id) override { return at(id).surface; }
  void showBusy(bool on) override { busy = on; }

  ControlId addEditor(WindowId, const Box &, const Font &, bool masked) override;
  ControlId addList(WindowId, const Box &, const Font &) override;
  ControlId addScrollBar(WindowId, const Box &) override;
  ControlId addButton(WindowId, const Box &, Bytes label) override;
  void remove(ControlId) override;
  void move(ControlId id, const Box &box) override { atControl(id).box = box; }
  void enable(ControlId id, bool on) override { atControl(id).enabled = on; }
  void focus(ControlId) override;
  void focusWindow(WindowId) override { focused = 0; }
  std::string text(ControlId id) override { return atControl(id).text; }
  void setText(ControlId, Bytes) override;
  std::pair<int, int> selection(ControlId id) override { return {atControl(id).from, atControl(id).to}; }
  void select(ControlId, int from, int to) override;
  void replaceSelection(ControlId, Bytes) override;
  void setLines(ControlId, const std::vector<std::string> &) override;
  void insertLine(ControlId, int at, Bytes) override;
  std::string line(ControlId, int n) override;
  int selectedLine(ControlId id) override { return atControl(id).selected; }
  void selectLine(ControlId id, int line) override { atControl(id).selected = line; }
  void setScroll(ControlId, int largest, int position) override;

private:
  // If the window or control is closed, these functions return a dummy. So calls of the program have no effect.
  ScreenlessWindow &at(WindowId);
  ScreenlessControl &atControl(ControlId);
  ScreenlessWindow *findWindow(WindowId);
  void fit(ScreenlessWindow &); // gives the surface the window's new size
  ControlId add(ScreenlessControl control);

  QueueLoop &loop_;
  std::vector<std::unique_ptr<ScreenlessWindow>> fixed_; // the main window, its upper and its lower bar
  ScreenlessWindow nowhere_;
  ScreenlessControl nothing_;
  WindowId lastWindow_ = 0;
  ControlId lastControl_ = 0;
};

} // namespace desk
