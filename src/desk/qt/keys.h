// Qt's keys as the program knows them.
#pragma once

#include "desk/desktop.h"

#include <QKeyEvent>

namespace desk {

struct Keystroke {
  KeyDown down;
  std::optional<unsigned char> character;
};

Keystroke KeystrokeOf(const QKeyEvent &);

// Back again, for Qt's controls: a key that moves in a text or a list. Its key is 0 when it does neither.
QKeyEvent MoveOf(const KeyDown &);

} // namespace desk
