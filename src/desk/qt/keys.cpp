#include "desk/qt/keys.h"

#include "desk/charset.h"

namespace desk {
namespace {

constexpr struct {
  Qt::Key qt;
  Key key;
  bool moves = false;
} named[] = {{Qt::Key_PageUp, Key::pageUp, true},
             {Qt::Key_PageDown, Key::pageDown, true},
             {Qt::Key_End, Key::end, true},
             {Qt::Key_Home, Key::home, true},
             {Qt::Key_Left, Key::left, true},
             {Qt::Key_Up, Key::up, true},
             {Qt::Key_Right, Key::right, true},
             {Qt::Key_Down, Key::down, true},
             {Qt::Key_Delete, Key::del, true},
             {Qt::Key_Escape, Key::escape},
             {Qt::Key_Return, Key::enter},
             {Qt::Key_Enter, Key::enter},
             {Qt::Key_Tab, Key::tab},
             {Qt::Key_Backtab, Key::tab},
             {Qt::Key_F1, Key::f1}};

// The digit on a key in the upper row of the keyboard, whatever character the key types. On a French keyboard, for
// example, the key 1 types "&". Returns nothing for other keys.
std::optional<int> DigitOn(const QKeyEvent &event) {
  constexpr quint32 one = 10, zero = 19; // scan codes of the X Window System
  const quint32 code = event.nativeScanCode();
  if (code < one || code > zero) return {};
  return code == zero ? Qt::Key_0 : Qt::Key_1 + static_cast<int>(code - one);
}

std::optional<unsigned char> CharacterOf(int key, bool ctrl, const QString &text) {
  switch (key) {
  case Qt::Key_Tab:
  case Qt::Key_Backtab: return ctrl ? std::nullopt : std::optional<unsigned char>(9);
  case Qt::Key_Return:
  case Qt::Key_Enter: return ctrl ? 10 : 13;
  case Qt::Key_Escape: return 27;
  case Qt::Key_Backspace: return 8;
  case Qt::Key_Delete: return {};
  }
  if (ctrl && key >= Qt::Key_A && key <= Qt::Key_Z) return static_cast<unsigned char>(key - Qt::Key_A + 1);
  if (text.size() != 1 || (text[0] < QChar(' ')) != ctrl) return {};
  return FromUnicode(text[0].unicode());
}

} // namespace

Keystroke KeystrokeOf(const QKeyEvent &event) {
  int key = event.key();
  bool shift = event.modifiers() & Qt::ShiftModifier, ctrl = event.modifiers() & Qt::ControlModifier;
  // The older keys for cutting, copying and pasting (Shift+Delete, Ctrl+Insert and Shift+Insert) become Ctrl+X, C and
  // V.
  if ((key == Qt::Key_Insert && (shift || ctrl)) || (key == Qt::Key_Delete && shift)) {
    key = key == Qt::Key_Delete ? Qt::Key_X : shift ? Qt::Key_V : Qt::Key_C;
    ctrl = true, shift = false;
  }
  // Older keys: Ctrl+F4 closes a window, Ctrl+F6 goes to the next one.
  if (ctrl && key == Qt::Key_F4) key = Qt::Key_W;
  if (ctrl && key == Qt::Key_F6) key = Qt::Key_Tab;
  if (ctrl) key = DigitOn(event).value_or(key);
  const bool letter = (key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9);
  const auto character = CharacterOf(key, ctrl, event.text());
  KeyDown down{0, character ? Key::character : Key::none, letter ? static_cast<char>(key) : '\0', shift, ctrl};
  for (const auto &name : named)
    if (name.qt == key) down.key = name.key;
  return {down, character};
}

QKeyEvent MoveOf(const KeyDown &key) {
  Qt::KeyboardModifiers held;
  held.setFlag(Qt::ShiftModifier, key.shift);
  held.setFlag(Qt::ControlModifier, key.ctrl);
  for (const auto &name : named)
    if (name.moves && name.key == key.key) return {QEvent::KeyPress, name.qt, held};
  return {QEvent::KeyPress, 0, held};
}

} // namespace desk
