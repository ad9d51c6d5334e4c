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

// Makes a Qt event from a key that the program has not taken, for Qt's controls. Only Delete and the keys that move in
// a text or list are converted: for other keys the event has the key 0.
QKeyEvent MoveOf(const KeyDown &);

} // namespace desk
