// Converts Qt's key events to those of the program.
#pragma once

#include "desk/desktop.h"

#include <QKeyEvent>

namespace desk {

struct Keystroke {
  KeyDown down;
  std::optional<unsigned char> character;
};

Keystroke KeystrokeOf(const QKeyEvent &);

// The reverse, for Qt's controls, and only for keys that edit a text or move in a text or list. Other keys give an
// event whose key is 0.
QKeyEvent MoveOf(const KeyDown &);

} // namespace desk
