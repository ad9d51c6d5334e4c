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

// Converts a key that the program has not handled itself back to a Qt event, for an editor or list. Only Delete and the
// keys that move the caret or the selected line are converted. For other keys, the event has the key 0.
QKeyEvent MoveOf(const KeyDown &);

} // namespace desk
