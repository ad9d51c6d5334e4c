#include "desk/qt/windows.h"

#include "desk/charset.h"
#include "desk/qt/icons.h"
#include "desk/qt/keys.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLayout>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QScreen>
#include <QTimer>

#include <algorithm>
#include <set>

namespace desk {
namespace {

constexpr int upperBarHeight = 32;

QRect RectOf(const Box &box) { return {box.left, box.top, box.width(), box.height()}; }
Box BoxOf(QSize size) { return {0, 0, size.width(), size.height()}; }

// Windows never close by themselves: the program is asked.
template <class Base> class Asking : public Base {
public:
  template <class... Arguments>
  Asking(QtLoop &loop, WindowId id, Arguments... arguments) : Base(arguments...), loop_(loop), id_(id) {}

protected:
  void closeEvent(QCloseEvent *event) override {
    event->ignore();
    loop_.post(CloseAsked{id_});
  }
  void changeEvent(QEvent *event) override {
    Base::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange) return;
    const Qt::WindowStates size = Qt::WindowMinimized | Qt::WindowMaximized;
    const auto before = static_cast<QWindowStateChangeEvent *>(event)->oldState();
    if ((before & size) != (this->windowState() & size)) loop_.post(StateChanged{id_});
  }

  QtLoop &loop_;
  const WindowId id_;
};

class ChildWindow final : public Asking<QMdiSubWindow> {
public:
  ChildWindow(QtLoop &loop, WindowId id, const WindowWish &wish) : Asking(loop, id) {
    Qt::WindowFlags flags = Qt::SubWindow | Qt::CustomizeWindowHint;
    if (wish.kind == WindowKind::fixedChild)
      flags |= Qt::FramelessWindowHint;
    else
      flags |=
          Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint;
    if (wish.sizable && wish.kind == WindowKind::child) flags |= Qt::WindowMaximizeButtonHint;
    setWindowFlags(flags);
    if (systemMenu()) // the keys are the program's
      for (QAction *action : systemMenu()->actions()) action->setShortcuts(QList<QKeySequence>());
  }

  // A window without a caption has a thin line in place of the frame.
  void hold(Canvas *canvas) {
    if (!(windowFlags() & Qt::FramelessWindowHint)) return setWidget(canvas);
    auto *line = new QFrame;
    line->setFrameShape(QFrame::Box);
    QPalette colours = palette();
    colours.setColor(QPalette::WindowText, colours.color(QPalette::Mid));
    line->setPalette(colours);
    auto *inside = new QVBoxLayout(line);
    inside->setContentsMargins(0, 0, 0, 0);
    inside->addWidget(canvas);
    setWidget(line);
  }
  QMargins border() const { return windowFlags() & Qt::FramelessWindowHint ? QMargins(1, 1, 1, 1) : contentsMargins(); }

  // Where it is when neither minimised nor maximised.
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
    if (isMinimized() || isMaximized()) return;
    corner = pos();
    client = size().shrunkBy(border());
  }
};

} // namespace

// ---- frame --------------------------------------------------------------------------------------------------------

QtWindows::QtWindows(QtLoop &loop) : loop_(loop), frame_(new Asking<QMainWindow>(loop, desk::frame)) {
  auto *middle = new QWidget;
  auto *column = new QVBoxLayout(middle);
  column->setContentsMargins(0, 0, 0, 0);
  column->setSpacing(0);
  column->addWidget(upperBar_ = new Canvas(loop, upperBar, Colour::lightGrey));
  column->addWidget(area_ = new QMdiArea, 1);
  column->addWidget(lowerBar_ = new Canvas(loop, lowerBar, Colour::lightGrey));
  upperBar_->setFixedHeight(upperBarHeight);
  upperBar_->setFocusPolicy(Qt::NoFocus);
  lowerBar_->setFocusPolicy(Qt::NoFocus);
  area_->setBackground(area_->palette().brush(QPalette::Dark));
  area_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  area_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  area_->setActivationOrder(QMdiArea::StackingOrder);
  area_->setOption(QMdiArea::DontMaximizeSubWindowOnActivation); // each window keeps the size it was laid out for
  frame_->setCentralWidget(middle);
  frame_->setContextMenuPolicy(Qt::NoContextMenu);
  frame_->setWindowIcon(IconOf(13));
  connect(area_, &QMdiArea::subWindowActivated, this, &QtWindows::followActive);
  connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
    if (state != Qt::ApplicationActive && (std::exchange(shift_, false) | std::exchange(ctrl_, false)))
      loop_.post(ShiftKeys{false, false});
  });
  loop.focus = this;
  qApp->installEventFilter(this);
}

QtWindows::~QtWindows() {
  qApp->removeEventFilter(this);
  while (!windows_.empty()) close(windows_.begin()->first);
}

void QtWindows::openFrame(Bytes title, int lowerBarHeight) {
  frame_->setWindowTitle(TextOf(title));
  lowerBar_->setFixedHeight(lowerBarHeight);
  const QSize screen = frame_->screen()->availableSize();
  frame_->resize(screen.width() * 4 / 5, screen.height() * 4 / 5); // what it has when the user restores it
  frame_->showMaximized();
}

void QtWindows::closeFrame() { frame_->hide(); }

// ---- windows ------------------------------------------------------------------------------------------------------

QtWindows::Window *QtWindows::find(WindowId id) {
  const auto found = windows_.find(id);
  return found == windows_.end() ? nullptr : &found->second;
}

Canvas *QtWindows::canvas(WindowId id) {
  if (id == upperBar) return upperBar_;
  if (id == lowerBar) return lowerBar_;
  const Window *window = find(id);
  return window ? window->canvas : nullptr;
}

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
  const QPoint corner(wish.place.left, wish.place.top - childAreaTop);
  const QSize size(std::max(wish.place.width(), 1), std::max(wish.place.height(), 1));
  QSize outerSize = size;
  if (wish.kind == WindowKind::popup) {
    window.outer = new Asking<QWidget>(loop_, id, frame_.get(), Qt::Tool);
    window.canvas->setParent(window.outer);
    auto *fill = new QVBoxLayout(window.outer);
    fill->setContentsMargins(0, 0, 0, 0);
    fill->addWidget(window.canvas);
    window.outer->move(areaOrigin() + corner);
  } else {
    auto *child = new ChildWindow(loop_, id, wish);
    window.outer = window.child = child;
    child->hold(window.canvas);
    area_->addSubWindow(child, child->windowFlags());
    child->move(corner);
    outerSize = size.grownBy(child->border());
  }
  window.outer->resize(outerSize);
  if (!wish.sizable) window.canvas->setFixedSize(size); // it can still be minimised
  if (wish.icon) window.outer->setWindowIcon(IconOf(wish.icon));
  window.outer->show();
  window.canvas->setFocus();
  loop_.forget(id); // it did not change its size: it is new
  loop_.post(Repaint{id});
  return id;
}

void QtWindows::close(WindowId id) {
  Window *window = find(id);
  if (!window) return;
  for (bool more = true; more;) {
    const auto owned = std::find_if(windows_.begin(), windows_.end(), [&](const auto &w) {
      return w.second.wish.kind == WindowKind::popup && w.second.wish.owner == id;
    });
    more = owned != windows_.end();
    if (more) close(owned->first);
  }
  QWidget *outer = window->outer;
  const bool wasChild = window->child;
  windows_.erase(id);
  std::erase_if(controls_, [&](const auto &entry) { return !entry.second || outer->isAncestorOf(entry.second); });
  loop_.forget(id);
  {
    const QSignalBlocker quiet(area_);
    delete outer;
  }
  if (!wasChild || current_ != id) return;
  const auto left = area_->subWindowList(QMdiArea::StackingOrder);
  if (!left.isEmpty()) area_->setActiveSubWindow(left.back());
  followActive();
}

// The area counts no child as active while a pop-up or another program has the focus; the program does.
void QtWindows::followActive() {
  const QMdiSubWindow *active = area_->currentSubWindow();
  WindowId now = 0;
  for (const auto &[id, window] : windows_)
    if (active && window.child == active) now = id;
  if (now == current_ || (now == 0 && find(current_))) return;
  const WindowId before = std::exchange(current_, now);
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
  if (const auto *child = dynamic_cast<ChildWindow *>(window->child)) corner = child->corner, size = child->client;
  const int top = corner.y() + childAreaTop;
  return {corner.x(), top, corner.x() + size.width(), top + size.height()};
}

Box QtWindows::client(WindowId id) {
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
  if (window && window->child) return area_->setActiveSubWindow(window->child);
  if (QWidget *outer = widget(id)) {
    outer->raise();
    outer->activateWindow();
  }
}

// Windows of a fixed size are only moved; minimised ones stay where they are but for `icons`.
void QtWindows::arrange(Arrangement how) {
  std::vector<QMdiSubWindow *> windows;
  for (QMdiSubWindow *child : area_->subWindowList(QMdiArea::StackingOrder))
    if (child->isMinimized() == (how == Arrangement::icons)) windows.push_back(child);
  const QSize area = area_->viewport()->size();
  const int count = static_cast<int>(windows.size());
  for (int i = 0; i < count; i++) {
    QMdiSubWindow &window = *windows[static_cast<std::size_t>(i)];
    if (how != Arrangement::icons && window.isMaximized()) window.showNormal();
    const bool fixed = window.widget()->minimumSize() == window.widget()->maximumSize();
    QRect place(window.pos(), window.size());
    switch (how) {
    case Arrangement::cascade: place.moveTopLeft(QPoint(i % 12 * 24, i % 12 * 28)); break;
    case Arrangement::rows: place = QRect(0, area.height() * i / count, area.width(), area.height() / count); break;
    case Arrangement::columns: place = QRect(area.width() * i / count, 0, area.width() / count, area.height()); break;
    case Arrangement::icons: {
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
  return canvas ? canvas->picture : nothing_;
}

void QtWindows::showBusy(bool busy) {
  if (std::exchange(busy_, busy) == busy) return;
  busy ? QGuiApplication::setOverrideCursor(Qt::WaitCursor) : QGuiApplication::restoreOverrideCursor();
}

// ---- controls -----------------------------------------------------------------------------------------------------

ControlId QtWindows::add(QWidget *control, const Box &box) {
  control->setGeometry(RectOf(box));
  control->show();
  controls_[++lastControl_] = control;
  return lastControl_;
}

ControlId QtWindows::addEditor(WindowId id, const Box &box, const Font &font, bool masked) {
  Canvas *canvas = this->canvas(id);
  return canvas ? add(new Editor(canvas, font, masked), box) : 0;
}

ControlId QtWindows::addList(WindowId id, const Box &box, const Font &font) {
  Canvas *canvas = this->canvas(id);
  return canvas ? add(new List(canvas, font), box) : 0;
}

ControlId QtWindows::addScrollBar(WindowId id, const Box &box) {
  Canvas *canvas = this->canvas(id);
  if (!canvas) return 0;
  auto *bar = new ScrollBar(loop_, id, canvas);
  return bar->id = add(bar, box);
}

ControlId QtWindows::addButton(WindowId id, const Box &box, Bytes label) {
  Canvas *canvas = this->canvas(id);
  if (!canvas) return 0;
  auto *button = new Button(canvas, TextOf(label));
  const ControlId control = add(button, box);
  connect(button, &QPushButton::clicked, button, [this, id, control] { loop_.post(Pressed{id, control}); });
  return control;
}

// The focus goes to the window first: Qt would look for another control, perhaps in another window.
void QtWindows::remove(ControlId id) {
  auto *widget = control<QWidget>(id);
  if (widget && widget->hasFocus()) widget->parentWidget()->setFocus();
  controls_.erase(id);
  delete widget;
}

void QtWindows::move(ControlId id, const Box &box) {
  if (auto *widget = control<QWidget>(id)) widget->setGeometry(RectOf(box));
}

void QtWindows::enable(ControlId id, bool on) {
  if (auto *widget = control<QWidget>(id)) widget->setEnabled(on);
}

void QtWindows::focus(ControlId id) {
  if (auto *widget = control<QWidget>(id)) widget->setFocus();
}

void QtWindows::focusWindow(WindowId id) {
  if (Canvas *canvas = this->canvas(id)) canvas->setFocus();
}

std::string QtWindows::text(ControlId id) {
  const auto *editor = control<Editor>(id);
  return editor ? BytesOf(editor->text()) : std::string();
}

void QtWindows::setText(ControlId id, Bytes text) {
  if (auto *editor = control<Editor>(id)) editor->setText(TextOf(text));
}

std::pair<int, int> QtWindows::selection(ControlId id) {
  const auto *editor = control<Editor>(id);
  if (!editor) return {0, 0};
  if (!editor->hasSelectedText()) return {editor->cursorPosition(), editor->cursorPosition()};
  return {editor->selectionStart(), editor->selectionEnd()};
}

void QtWindows::select(ControlId id, int from, int to) {
  auto *editor = control<Editor>(id);
  if (!editor) return;
  const int length = static_cast<int>(editor->text().size());
  from = std::clamp(from, 0, length);
  to = to < 0 ? length : std::clamp(to, from, length);
  editor->deselect();
  from == to ? editor->setCursorPosition(from) : editor->setSelection(from, to - from);
}

void QtWindows::replaceSelection(ControlId id, Bytes text) {
  if (auto *editor = control<Editor>(id)) editor->insert(TextOf(text));
}

void QtWindows::setLines(ControlId id, const std::vector<std::string> &lines) {
  QStringList texts;
  for (const std::string &line : lines) texts << TextOf(line);
  if (auto *list = control<List>(id)) list->lines.setStringList(texts);
}

void QtWindows::insertLine(ControlId id, int at, Bytes text) {
  auto *list = control<List>(id);
  if (!list) return;
  const int row = std::clamp(at, 0, list->lines.rowCount());
  list->lines.insertRow(row);
  list->lines.setData(list->lines.index(row), TextOf(text));
}

std::string QtWindows::line(ControlId id, int n) {
  const auto *list = control<List>(id);
  return list ? BytesOf(list->lines.data(list->lines.index(n), Qt::DisplayRole).toString()) : std::string();
}

int QtWindows::selectedLine(ControlId id) {
  const auto *list = control<List>(id);
  return list && list->selectionModel()->hasSelection() ? list->currentIndex().row() : -1;
}

void QtWindows::selectLine(ControlId id, int line) {
  auto *list = control<List>(id);
  if (!list) return;
  line < 0 ? list->clearSelection() : list->setCurrentIndex(list->lines.index(line));
}

void QtWindows::setScroll(ControlId id, int largest, int position) {
  if (auto *bar = control<ScrollBar>(id)) bar->set(largest, position);
}

// ---- keyboard and pointer -----------------------------------------------------------------------------------------

Canvas *QtWindows::canvasAround(QWidget *widget) {
  while (widget && !dynamic_cast<Canvas *>(widget)) widget = widget->parentWidget();
  return static_cast<Canvas *>(widget);
}

WindowId QtWindows::window() {
  const Canvas *canvas = canvasAround(QApplication::focusWidget());
  return canvas && canvas->id > 0 ? canvas->id : current_;
}

bool QtWindows::edit(const KeyDown &key, const Typed *character) {
  QWidget *focused = QApplication::focusWidget();
  auto *editor = dynamic_cast<Editor *>(focused);
  auto *list = dynamic_cast<List *>(focused);
  if (editor) editor->key(key, character);
  if (list) list->key(key);
  return editor || list;
}

void QtWindows::handled(const Scrolled &event) {
  if (auto *bar = control<ScrollBar>(event.bar)) bar->settle();
}

bool QtWindows::eventFilter(QObject *object, QEvent *event) {
  const QEvent::Type type = event->type();
  const bool key = type == QEvent::KeyPress || type == QEvent::KeyRelease || type == QEvent::InputMethod;
  const bool button =
      type == QEvent::MouseButtonPress || type == QEvent::MouseButtonRelease || type == QEvent::MouseButtonDblClick;
  if ((!key && !button) || !object->isWidgetType()) return false;
  auto *widget = static_cast<QWidget *>(object);
  // Menus and dialogs handle what is theirs.
  if (QApplication::activePopupWidget() || QApplication::activeModalWidget() || dynamic_cast<QMenuBar *>(widget))
    return false;
  const bool ours = widget->window() == frame_.get() || canvasAround(widget) || widget->findChild<Canvas *>();
  if (!ours) return false;
  if (button) {
    pointed(*widget, *static_cast<QMouseEvent *>(event));
    return false;
  }
  if (type == QEvent::InputMethod) return composed(*static_cast<QInputMethodEvent *>(event));
  const auto &pressed = *static_cast<QKeyEvent *>(event);
  const bool shift =
      pressed.key() == Qt::Key_Shift ? type == QEvent::KeyPress : pressed.modifiers() & Qt::ShiftModifier;
  const bool ctrl =
      pressed.key() == Qt::Key_Control ? type == QEvent::KeyPress : pressed.modifiers() & Qt::ControlModifier;
  if (shift != shift_ || ctrl != ctrl_) loop_.post(ShiftKeys{shift_ = shift, ctrl_ = ctrl});
  return type == QEvent::KeyPress && keyPressed(pressed);
}

bool QtWindows::keyPressed(const QKeyEvent &event) {
  static const std::set<int> held = {Qt::Key_Shift, Qt::Key_Control,  Qt::Key_Alt,    Qt::Key_AltGr,
                                     Qt::Key_Meta,  Qt::Key_CapsLock, Qt::Key_NumLock};
  if (held.contains(event.key())) return false;
  const bool ctrl = event.modifiers() & Qt::ControlModifier;
  if (event.modifiers() & Qt::AltModifier && !ctrl) return true; // no menu has that letter
  if (ctrl) switch (event.key()) {                               // between the windows, as everywhere
    case Qt::Key_Tab:
    case Qt::Key_F6: area_->activateNextSubWindow(); return true;
    case Qt::Key_Backtab: area_->activatePreviousSubWindow(); return true;
    case Qt::Key_F4: loop_.post(CloseAsked{current_}); return true;
    }

  const Keystroke stroke = KeystrokeOf(event);
  // A key that is held down repeats faster than some pages can be shown: one waits, no more.
  const auto same = [&](const Event &other) {
    const auto *waiting = std::get_if<KeyDown>(&other);
    return waiting && waiting->key == stroke.down.key;
  };
  if (event.isAutoRepeat() && !stroke.character && std::any_of(loop_.waiting.begin(), loop_.waiting.end(), same))
    return true;
  if (stroke.down.key == Key::none && !ctrl && !event.text().isEmpty())
    beep(); // the character set has no such letter
  else
    type(stroke);
  return true;
}

void QtWindows::type(const Keystroke &stroke) {
  loop_.post(stroke.down);
  if (stroke.character) loop_.post(Typed{0, *stroke.character, stroke.down.shift, stroke.down.ctrl});
}

// Accented letters that are composed of two keys come without the keys.
bool QtWindows::composed(const QInputMethodEvent &event) {
  for (const QChar c : event.commitString())
    if (const auto character = FromUnicode(c.unicode()))
      type({{0, Key::character}, character});
    else
      beep();
  return true;
}

void QtWindows::pointed(QWidget &widget, const QMouseEvent &event) {
  const bool right = event.button() == Qt::RightButton, press = event.type() != QEvent::MouseButtonRelease;
  if (event.button() != Qt::LeftButton && !(right && press)) return;
  const bool shift = event.modifiers() & Qt::ShiftModifier, ctrl = event.modifiers() & Qt::ControlModifier;
  Mouse mouse{0, Mouse::press, {}, shift, ctrl};
  if (right)
    mouse.kind = Mouse::rightPress;
  else if (event.type() == QEvent::MouseButtonRelease)
    mouse.kind = Mouse::release;
  else if (event.type() == QEvent::MouseButtonDblClick)
    mouse.kind = Mouse::doubleClick;

  if (&widget == area_->viewport()) {
    const QPoint at = event.position().toPoint();
    mouse.window = desk::frame;
    mouse.at = {at.x(), at.y()};
    loop_.post(mouse);
    return;
  }
  for (const auto &[id, control] : controls_) {
    const auto *list = dynamic_cast<List *>(control.data());
    if (control != &widget && !(list && list->viewport() == &widget)) continue;
    const Canvas *canvas = canvasAround(&widget);
    const QPoint at = widget.mapTo(canvas, event.position().toPoint());
    mouse.window = canvas->id;
    mouse.at = {at.x(), at.y()};
    mouse.control = id;
    loop_.post(mouse);
    return;
  }
}

// Many desktops are silent: the lower bar blinks as well.
void QtWindows::beep() {
  QApplication::beep();
  auto *blink = new QWidget(lowerBar_);
  blink->setAutoFillBackground(true);
  blink->setBackgroundRole(QPalette::Dark);
  blink->resize(lowerBar_->size());
  blink->show();
  QTimer::singleShot(80, lowerBar_, [blink] { delete blink; });
}

} // namespace desk
