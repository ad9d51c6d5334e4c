/*
 * Opens, arranges and closes the main window, the child windows inside it and the pop-ups above
 * it. What the user does to them is posted to the loop as events, which the program answers by
 * calling functions here. A window has a number, under which windows_ holds its outer widget and
 * its canvas; the bars and the frame have fixed numbers outside that table. current_ remembers the
 * child window that was last reported as active, and followActive() compares it with Qt's. close()
 * also clears the window's controls, its pop-ups and its waiting events.
 */
#include "desk/qt/windows.h"

#include "desk/qt/icons.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLayout>
#include <QMenu>
#include <QPainter>
#include <QScreen>
#include <QTimer>

#include <algorithm>

namespace desk {
namespace {

constexpr int upperBarHeight = 32;

Box BoxOf(QSize size) { return {0, 0, size.width(), size.height()}; }

// A window that does not close by itself: when the user wants to close it, the program gets a CloseAsked event.
template <class Base> class Asking : public Base {
public:
  template <class... Arguments>
  Asking(QtLoop &loop, WindowId id, Arguments... arguments) : Base(arguments...), loop_(loop), id_(id) {}

protected:
  void closeEvent(QCloseEvent *event) override {
    // Ignoring the event keeps the window open. It goes away when the program calls
    // QtWindows::close().
    event->ignore();
    loop_.post(CloseAsked{id_});
  }
  void changeEvent(QEvent *event) override {
    Base::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange) return;
    const Qt::WindowStates size = Qt::WindowMinimized | Qt::WindowMaximized;
    const auto before = static_cast<QWindowStateChangeEvent *>(event)->oldState();
    // The state also holds flags such as the one for an active window. Only a change of minimised
    // or maximised is reported.
    if ((before & size) != (this->windowState() & size)) loop_.post(StateChanged{id_});
  }

  QtLoop &loop_;
  const WindowId id_;
};

class Frame final : public Asking<QMainWindow> {
public:
  explicit Frame(QtLoop &loop) : Asking(loop, desk::frame) { setMinimumSize(640, 400); }

protected:
  // When the user makes the maximised main window smaller, the window manager adds a title bar and a border a moment
  // later. So the size is checked after a delay.
  void changeEvent(QEvent *event) override {
    Asking::changeEvent(event);
    // Applies only when the window has just got its normal size. The timer belongs to the frame,
    // so it does not fire after the frame is gone.
    if (event->type() == QEvent::WindowStateChange && isVisible() && windowState() == Qt::WindowNoState)
      QTimer::singleShot(100, this, &Frame::fitOnScreen);
  }

private:
  void fitOnScreen() {
    // The user may have maximised or minimised the window again during the delay.
    if (windowState() != Qt::WindowNoState) return;
    const QRect room = screen()->availableGeometry(), outer = frameGeometry(), inner = geometry();
    if (outer == inner || room.contains(outer)) return; // the window has no title bar, or fits on the screen
    // setGeometry() sets the inside of the window, without title bar and border. So these are
    // taken off the room first: with a title bar of 30 pixels, the inside begins 30 below the top
    // of the free screen.
    setGeometry(room.marginsRemoved({inner.left() - outer.left(), inner.top() - outer.top(),
                                     outer.right() - inner.right(), outer.bottom() - inner.bottom()}));
  }
};

class ChildWindow final : public Asking<QMdiSubWindow> {
public:
  ChildWindow(QtLoop &loop, WindowId id, const WindowWish &wish) : Asking(loop, id) {
    // CustomizeWindowHint switches off Qt's default title bar, so the window has just the parts
    // that are named below.
    Qt::WindowFlags flags = Qt::SubWindow | Qt::CustomizeWindowHint;
    if (wish.kind == WindowKind::fixedChild)
      flags |= Qt::FramelessWindowHint;
    else
      flags |=
          Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint;
    if (wish.sizable && wish.kind == WindowKind::child) flags |= Qt::WindowMaximizeButtonHint;
    setWindowFlags(flags);
    // The program handles the keys of the window menu itself, so Qt's shortcuts are removed.
    if (systemMenu())
      for (QAction *action : systemMenu()->actions()) action->setShortcuts(QList<QKeySequence>());
  }

  // Puts the canvas into the window. If the window has no title bar, draws a thin line around the canvas.
  void hold(Canvas *canvas) {
    if (!(windowFlags() & Qt::FramelessWindowHint)) return setWidget(canvas);
    auto *line = new QFrame;
    line->setFrameShape(QFrame::Box);
    QPalette colours = palette();
    // QFrame draws a plain box in the colour of WindowText, so that role gets the grey of the
    // edge.
    colours.setColor(QPalette::WindowText, colours.color(QPalette::Mid));
    line->setPalette(colours);
    auto *inside = new QVBoxLayout(line);
    inside->setContentsMargins(0, 0, 0, 0);
    inside->addWidget(canvas);
    setWidget(line);
  }
  // Must agree with hold(), whose line is one pixel wide: a canvas of 100 x 50 needs a window of
  // 102 x 52. open() adds this border to the size, and remember() takes it off again.
  QMargins border() const { return windowFlags() & Qt::FramelessWindowHint ? QMargins(1, 1, 1, 1) : contentsMargins(); }

  // Position and size of the window while it is neither minimised nor maximised.
  QPoint corner;
  QSize client;

protected:
  void moveEvent(QMoveEvent *event) override {
    QMdiSubWindow::moveEvent(event);
    remember();
  }
  void resizeEvent(QResizeEvent *event) override {
    QMdiSubWindow::resizeEvent(event);
    remember();
  }

private:
  void remember() {
    // Keeps the last normal place, which place() reports even while the window is minimised or
    // maximised.
    if (isMinimized() || isMaximized()) return;
    corner = pos();
    client = size().shrunkBy(border());
  }
};

} // namespace

// ---- frame --------------------------------------------------------------------------------------------------------

QtWindows::QtWindows(QtLoop &loop) : loop_(loop), frame_(new Frame(loop)) {
  auto *middle = new QWidget;
  auto *column = new QVBoxLayout(middle);
  column->setContentsMargins(0, 0, 0, 0);
  column->setSpacing(0);
  column->addWidget(upperBar_ = new Canvas(loop, upperBar, Colour::lightGrey));
  // The stretch of 1 gives the area the height that the two bars leave.
  column->addWidget(area_ = new QMdiArea, 1);
  column->addWidget(lowerBar_ = new Canvas(loop, lowerBar, Colour::lightGrey));
  upperBar_->setFixedHeight(upperBarHeight);
  // A click on a bar must not take the focus from the window in which the user types.
  upperBar_->setFocusPolicy(Qt::NoFocus);
  lowerBar_->setFocusPolicy(Qt::NoFocus);
  // The colour is read here once, so ApplyTheme() has to run before this constructor.
  area_->setBackground(area_->palette().brush(QPalette::Dark));
  area_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  area_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  area_->setActivationOrder(QMdiArea::StackingOrder);
  area_->setOption(QMdiArea::DontMaximizeSubWindowOnActivation); // each window keeps the size it was laid out for
  frame_->setCentralWidget(middle);
  frame_->setContextMenuPolicy(Qt::NoContextMenu);
  frame_->setWindowIcon(IconOf(13));
  connect(area_, &QMdiArea::subWindowActivated, this, &QtWindows::followActive);
  // When another program becomes active, the release of Shift or Ctrl is not seen here, so both
  // count as released. The single | is needed: with ||, a pressed Shift would keep ctrl_ from
  // being reset.
  connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
    if (state != Qt::ApplicationActive && (std::exchange(shift_, false) | std::exchange(ctrl_, false)))
      loop_.post(ShiftKeys{false, false});
  });
  loop.focus = this;
  qApp->installEventFilter(this);
}

QtWindows::~QtWindows() {
  // The filter goes first, so that it sees no events from windows that are being destroyed. The
  // loop starts from the beginning each time, because close() can remove several windows at once.
  qApp->removeEventFilter(this);
  while (!windows_.empty()) close(windows_.begin()->first);
}

void QtWindows::openFrame(Bytes title, int lowerBarHeight) {
  frame_->setWindowTitle(TextOf(title));
  lowerBar_->setFixedHeight(lowerBarHeight);
  // showMaximized() needs a window manager. Without one, setGeometry() gives the window its size, and activateWindow()
  // makes it get the keys.
  frame_->setGeometry(frame_->screen()->availableGeometry());
  frame_->showMaximized();
  frame_->activateWindow();
}

void QtWindows::closeFrame() { frame_->hide(); }

// ---- windows ------------------------------------------------------------------------------------------------------

QtWindows::Window *QtWindows::find(WindowId id) {
  const auto found = windows_.find(id);
  return found == windows_.end() ? nullptr : &found->second;
}

Canvas *QtWindows::canvas(WindowId id) {
  // The bars have no entry in windows_, so their numbers are checked before the table.
  if (id == upperBar) return upperBar_;
  if (id == lowerBar) return lowerBar_;
  const Window *window = find(id);
  return window ? window->canvas : nullptr;
}

// Finds the outermost widget for a number: the main window, a child window or pop-up with its
// border, or a bar. Unknown numbers give null.
QWidget *QtWindows::widget(WindowId id) {
  if (id == desk::frame) return frame_.get();
  const Window *window = find(id);
  return window ? window->outer : canvas(id);
}

QPoint QtWindows::areaOrigin() const { return area_->viewport()->mapToGlobal(QPoint(0, 0)); }

WindowId QtWindows::open(const WindowWish &wish) {
  const WindowId id = ++lastWindow_;
  Window &window = windows_[id];
  window.wish = wish;
  window.canvas = new Canvas(loop_, id, wish.whiteGround ? Colour::white : Colour::lightGrey);
  // The program's coordinates begin childAreaTop above the area. A top of childAreaTop + 10
  // therefore lies 10 pixels below the upper edge of the area. place() adds the same amount again.
  const QPoint corner(wish.place.left, wish.place.top - childAreaTop);
  const QSize size(std::max(wish.place.width(), 1), std::max(wish.place.height(), 1));
  QSize outerSize = size;
  if (wish.kind == WindowKind::popup) {
    // As a tool window of the frame, it stays above the frame. window.child is set only in the
    // other branch, and the functions below use it to tell the two kinds apart.
    window.outer = new Asking<QWidget>(loop_, id, frame_.get(), Qt::Tool);
    window.outer->setAttribute(Qt::WA_ShowWithoutActivating); // the user continues to type in its owner
    window.canvas->setParent(window.outer);
    auto *fill = new QVBoxLayout(window.outer);
    fill->setContentsMargins(0, 0, 0, 0);
    fill->addWidget(window.canvas);
    // A pop-up is a window of the desktop, so its position counts from the screen and not from the
    // area.
    window.outer->move(areaOrigin() + corner);
  } else {
    auto *child = new ChildWindow(loop_, id, wish);
    window.outer = window.child = child;
    child->hold(window.canvas);
    area_->addSubWindow(child, child->windowFlags());
    // Moved after it was added, because the position counts from the area, which has now become
    // its parent.
    child->move(corner);
    outerSize = size.grownBy(child->border());
  }
  window.outer->resize(outerSize);
  // If the whole window had a fixed size, it could not be minimised. So only the canvas inside gets one.
  if (!wish.sizable) window.canvas->setFixedSize(size);
  // A least size larger than the opening size would enlarge the window at once. With least 300 x
  // 200 and an opening size of 250 x 220, the minimum becomes 250 x 200.
  if (wish.sizable) window.canvas->setMinimumSize(QSize(wish.least.x, wish.least.y).boundedTo(size));
  if (wish.icon) window.outer->setWindowIcon(IconOf(wish.icon));
  window.outer->show();
  window.canvas->setFocus();
  loop_.forget(id); // drops the events that came from opening the window
  // Must come after forget(), which would drop this event, too.
  loop_.post(Repaint{id});
  return id;
}

void QtWindows::close(WindowId id) {
  Window *window = find(id);
  if (!window) return;
  // Closes the pop-ups of this window first. The search starts again after each one, because the
  // call inside changes windows_ and may close further pop-ups.
  for (bool more = true; more;) {
    const auto owned = std::find_if(windows_.begin(), windows_.end(), [&](const auto &w) {
      return w.second.wish.kind == WindowKind::popup && w.second.wish.owner == id;
    });
    more = owned != windows_.end();
    if (more) close(owned->first);
  }
  // Copied now, because `window` points into the table and is invalid after erase().
  QWidget *outer = window->outer;
  const bool wasChild = window->child;
  // Gives the activation to the main window before an active pop-up vanishes, so that it does not
  // pass to another program.
  if (!wasChild && outer->isActiveWindow()) frame_->activateWindow();
  windows_.erase(id);
  // Has to happen before the window is deleted, because isAncestorOf() needs the living widgets.
  // Entries whose control is already gone are removed as well.
  std::erase_if(controls_, [&](const auto &entry) { return !entry.second || outer->isAncestorOf(entry.second); });
  loop_.forget(id);
  {
    // Deleting a child window makes the area activate another one. Its signal is held back so that
    // followActive() does not run in the middle of this.
    const QSignalBlocker quiet(area_);
    delete outer;
  }
  if (!wasChild || current_ != id) return;
  // This order ends with the topmost window, which becomes the next active one. followActive() is
  // called directly, because the area may have chosen that window already while its signals were
  // blocked. If no child window is left, it reports 0.
  const auto left = area_->subWindowList(QMdiArea::StackingOrder);
  if (!left.isEmpty()) area_->setActiveSubWindow(left.back());
  followActive();
}

// Posts an event when another child window has become the current one. If a pop-up or another program has the focus,
// the child window that was current before stays current.
void QtWindows::followActive() {
  // Unlike the active window, the current one remains known while the main window itself is not
  // active.
  const QMdiSubWindow *active = area_->currentSubWindow();
  WindowId now = 0;
  for (const auto &[id, window] : windows_)
    if (active && window.child == active) now = id;
  if (now == current_ || (now == 0 && find(current_))) return;
  const WindowId before = std::exchange(current_, now);
  // The previous window is reported as 0 if it has been closed in the meantime.
  loop_.post(Activated{now, find(before) ? before : 0});
}

void QtWindows::setTitle(WindowId id, Bytes title) {
  if (QWidget *outer = widget(id)) outer->setWindowTitle(TextOf(title));
}

Box QtWindows::place(WindowId id) {
  const Window *window = find(id);
  if (!window) return {};
  QPoint corner = window->outer->pos() - areaOrigin();
  QSize size = window->canvas->size();
  // A child window reports its remembered normal place, whatever its state is now. A pop-up uses
  // its real position, converted from the screen to the area.
  if (const auto *child = dynamic_cast<ChildWindow *>(window->child)) corner = child->corner, size = child->client;
  const int top = corner.y() + childAreaTop;
  return {corner.x(), top, corner.x() + size.width(), top + size.height()};
}

Box QtWindows::client(WindowId id) {
  // For the main window, this is the room for child windows, without the bars.
  if (id == desk::frame) return BoxOf(area_->viewport()->size());
  const Canvas *canvas = this->canvas(id);
  return canvas ? BoxOf(canvas->size()) : Box{};
}

WindowState QtWindows::state(WindowId id) {
  const QWidget *outer = widget(id);
  if (!outer) return WindowState::normal;
  return outer->isMinimized()   ? WindowState::minimised
         : outer->isMaximized() ? WindowState::maximised
                                : WindowState::normal;
}

void QtWindows::setState(WindowId id, WindowState state) {
  QWidget *outer = widget(id);
  if (!outer || state == this->state(id)) return;
  switch (state) {
  case WindowState::normal: return outer->showNormal();
  case WindowState::minimised: return outer->showMinimized();
  case WindowState::maximised: return outer->showMaximized();
  }
}

void QtWindows::raise(WindowId id) {
  Window *window = find(id);
  // Child windows are activated through the area, which also emits the signal that leads to
  // followActive().
  if (window && window->child) return area_->setActiveSubWindow(window->child);
  if (QWidget *outer = widget(id)) {
    outer->raise();
    outer->activateWindow();
  }
}

// Arranges the child windows. Windows of a fixed size are moved, but not resized. Minimised windows are moved by
// Arrangement::icons only.
void QtWindows::arrange(Arrangement how) {
  std::vector<QMdiSubWindow *> windows;
  for (QMdiSubWindow *child : area_->subWindowList(QMdiArea::StackingOrder))
    if (child->isMinimized() == (how == Arrangement::icons)) windows.push_back(child);
  const QSize area = area_->viewport()->size();
  const int count = static_cast<int>(windows.size());
  for (int i = 0; i < count; i++) {
    QMdiSubWindow &window = *windows[static_cast<std::size_t>(i)];
    // Has to come before the place is read below, otherwise the size of the maximised window would
    // be used.
    if (how != Arrangement::icons && window.isMaximized()) window.showNormal();
    const bool fixed = window.widget()->minimumSize() == window.widget()->maximumSize();
    QRect place(window.pos(), window.size());
    switch (how) {
    // Steps 24 to the right and 28 down, so that the title bars stay visible. The sixth window
    // starts at 120, 140, and the thirteenth is back at 0, 0.
    case Arrangement::cascade: place.moveTopLeft(QPoint(i % 12 * 24, i % 12 * 28)); break;
    // Multiplying before dividing keeps rounding errors from adding up. With a height of 700 and 3
    // windows, the tops are 0, 233 and 466, and the heights are 233.
    case Arrangement::rows: place = QRect(0, area.height() * i / count, area.width(), area.height() / count); break;
    case Arrangement::columns: place = QRect(area.width() * i / count, 0, area.width() / count, area.height()); break;
    case Arrangement::icons: {
      // Fills rows from the lower left corner upwards, with at least one window in a row. In an
      // area 800 wide, 5 windows of 160 fit, so the seventh stands second in the second row from
      // the bottom.
      const int inRow = std::max(area.width() / std::max(window.width(), 1), 1);
      place.moveTopLeft(QPoint(i % inRow * window.width(), area.height() - (i / inRow + 1) * window.height()));
    }
    }
    fixed ? window.move(place.topLeft()) : window.setGeometry(place);
  }
}

void QtWindows::askRepaint(WindowId id) {
  if (canvas(id)) loop_.post(Repaint{id});
}

Surface &QtWindows::surface(WindowId id) {
  Canvas *canvas = this->canvas(id);
  // An unknown number gives nothing_, so callers always get a surface and need no check.
  return canvas ? canvas->picture : nothing_;
}

void QtWindows::showBusy(bool busy) {
  // Qt stacks these cursors, so each one set needs exactly one restore. Repeated calls with the
  // same value are therefore ignored.
  if (std::exchange(busy_, busy) == busy) return;
  busy ? QGuiApplication::setOverrideCursor(Qt::WaitCursor) : QGuiApplication::restoreOverrideCursor();
}

// Many desktops play no sound, so the lower bar blinks, too.
void QtWindows::beep() {
  QApplication::beep();
  auto *blink = new QWidget(lowerBar_);
  blink->setAutoFillBackground(true);
  blink->setBackgroundRole(QPalette::Dark);
  blink->resize(lowerBar_->size());
  blink->show();
  // The timer belongs to the bar. If the bar is destroyed earlier, it deletes the blinking widget
  // as its child, and the timer does not delete it a second time.
  QTimer::singleShot(80, lowerBar_, [blink] { delete blink; });
}

} // namespace desk
