// Puts the keys and mouse clicks that Qt reports into the event queue. If the program does not handle a key itself,
// QtWindows::edit passes it to a control.
#include "desk/charset.h"
#include "desk/qt/windows.h"

#include <QApplication>
#include <QMenuBar>

#include <algorithm>
#include <set>

namespace desk {

template <class Control> static Control *ControlOn(const Canvas &canvas) {
  for (QObject *child : canvas.children())
    if (auto *control = dynamic_cast<Control *>(child)) return control;
  return nullptr;
}

Canvas *QtWindows::canvasAround(QWidget *widget) {
  while (widget && !dynamic_cast<Canvas *>(widget)) widget = widget->parentWidget();
  return static_cast<Canvas *>(widget);
}

WindowId QtWindows::window() {
  const Canvas *canvas = canvasAround(QApplication::focusWidget());
  return canvas && canvas->id > 0 ? canvas->id : current_;
}

// Passes the key to the editor or list of the window. This control need not have Qt's focus: the key may have waited in
// the queue while the user changed to another program.
bool QtWindows::edit(const KeyDown &key, const Typed *character) {
  if (key.ctrl && key.key == Key::tab) { // Ctrl+Tab changes to another window
    key.shift ? area_->activatePreviousSubWindow() : area_->activateNextSubWindow();
    return true;
  }
  const Canvas *canvas = this->canvas(key.window);
  if (!canvas) return false;
  if (auto *editor = ControlOn<Editor>(*canvas)) return editor->key(key, character), true;
  if (auto *list = ControlOn<List>(*canvas)) return list->key(key), true;
  return false;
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
  // Qt's menus and dialogs handle their events themselves.
  if (QApplication::activePopupWidget() || QApplication::activeModalWidget() || dynamic_cast<QMenuBar *>(widget))
    return false;
  const auto holdsIt = [&](const auto &entry) { return entry.second.outer == widget->window(); };
  if (widget->window() != frame_.get() && std::ranges::none_of(windows_, holdsIt)) return false;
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
  if (event.modifiers() & Qt::AltModifier && !ctrl) return true; // ignores Alt with a letter that no menu has

  const Keystroke stroke = KeystrokeOf(event);
  // A key that is held down repeats faster than some windows can be painted. So a repeated key is dropped while the
  // same key is still waiting in the queue.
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

// Letters that are composed of two keys, such as an accent and a letter, come here without key events.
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

} // namespace desk
