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

// Returns the Qt event for Delete or a key that moves the caret, for an editor or list. For any other key, the event
// has the key 0.
QKeyEvent MoveOf(const KeyDown &);

} // namespace desk
