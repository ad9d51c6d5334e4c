// The frame with its bars, the child windows and pop-ups, and their controls.
#pragma once

#include "desk/qt/canvas.h"
#include "desk/qt/controls.h"
#include "desk/qt/keys.h"

#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPointer>

#include <map>

namespace desk {

// Keeps the windows and their controls as Qt widgets and lets callers name them by number.
// windows_ leads from a WindowId to the widgets of that window, controls_ from a ControlId to a
// single widget. The private Focus methods tell which window gets a key and whether a control
// takes it, while events of watched Qt objects come in through eventFilter.
class QtWindows final : public QObject, public Windows, private Focus {
public:
  explicit QtWindows(QtLoop &loop);
  ~QtWindows() override;

  // Call it only while frame_ holds a window, as the reference has no way to say that there is
  // none.
  QMainWindow &frameWindow() { return *frame_; }
  QWidget *widget(WindowId); // with its title and border; null: not open
  void beep();

  void openFrame(Bytes title, int lowerBarHeight) override;
  void closeFrame() override;

  WindowId open(const WindowWish &) override;
  void close(WindowId) override;
  void setTitle(WindowId, Bytes) override;
  Box place(WindowId) override;
  Box client(WindowId) override;
  WindowState state(WindowId) override;
  void setState(WindowId, WindowState) override;
  void raise(WindowId) override;
  WindowId current() override { return current_; }
  void arrange(Arrangement) override;
  void askRepaint(WindowId) override;
  Surface &surface(WindowId) override;
  void showBusy(bool) override;

  ControlId addEditor(WindowId, const Box &, const Font &, bool masked) override;
  void alignRight(ControlId editor) override;
  ControlId addList(WindowId, const Box &, const Font &) override;
  ControlId addScrollBar(WindowId, const Box &) override;
  ControlId addButton(WindowId, const Box &, Bytes label) override;
  void remove(ControlId) override;
  void move(ControlId, const Box &) override;
  void enable(ControlId, bool) override;
  void focus(ControlId) override;
  void focusWindow(WindowId) override;

  std::string text(ControlId) override;
  void setText(ControlId, Bytes) override;
  std::pair<int, int> selection(ControlId) override;
  void select(ControlId, int from, int to) override;
  void replaceSelection(ControlId, Bytes) override;

  void setLines(ControlId, const std::vector<std::string> &) override;
  void insertLine(ControlId, int at, Bytes) override;
  std::string line(ControlId, int n) override;
  int selectedLine(ControlId) override;
  void selectLine(ControlId, int) override;

  void setScroll(ControlId, int largest, int position) override;

private:
  struct Window {
    WindowWish wish;
    // These are plain pointers: erasing the record deletes no widget, and they do not turn null
    // when Qt deletes one.
    Canvas *canvas = nullptr;
    QWidget *outer = nullptr;       // the QMdiSubWindow, or the window of a pop-up
    QMdiSubWindow *child = nullptr; // null for a pop-up window
  };

  // Returns the window that gets the next key press.
  WindowId window() override;
  bool edit(const KeyDown &, const Typed *) override;
  void handled(const Scrolled &) override;
  // Qt calls this before the watched object sees the event; returning true keeps the event from
  // it.
  bool eventFilter(QObject *, QEvent *) override;
  bool keyPressed(const QKeyEvent &);
  bool composed(const QInputMethodEvent &);
  void type(const Keystroke &);
  void pointed(QWidget &, const QMouseEvent &); // a click on a control

  Canvas *canvas(WindowId);
  Canvas *canvasAround(QWidget *);
  Window *find(WindowId);
  // Where the area for child windows begins on the screen.
  QPoint areaOrigin() const;
  void followActive();
  ControlId add(QWidget *control, const Box &);
  // Returns null in three cases: the number is unknown, Qt has already deleted the widget, or the
  // widget is of another class, such as a button's number where an editor is wanted.
  template <class Control> Control *control(ControlId id) {
    const auto found = controls_.find(id);
    return found == controls_.end() ? nullptr : dynamic_cast<Control *>(found->second.data());
  }

  // Only a reference, so the loop must outlive this object.
  QtLoop &loop_;
  std::unique_ptr<QMainWindow> frame_;
  Canvas *upperBar_ = nullptr, *lowerBar_ = nullptr;
  QMdiArea *area_ = nullptr;
  std::map<WindowId, Window> windows_;
  // A QPointer turns null when its widget is deleted, for example together with its parent, so an
  // old number leads to null and not to freed memory.
  std::map<ControlId, QPointer<QWidget>> controls_;
  PainterSurface nothing_{Medium::screen};
  WindowId current_ = 0, lastWindow_ = 0;
  ControlId lastControl_ = 0;
  bool shift_ = false, ctrl_ = false, busy_ = false;
};

} // namespace desk
