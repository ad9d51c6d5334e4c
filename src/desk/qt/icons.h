// The program's own pictures, by number: icons.svg holds them all. They are 32 x 32, but for the picture of the
// about window (1).
#pragma once

#include <QIcon>

class QPainter;

namespace desk {

QSize IconSize(int number); // empty when there is none of that number
void DrawIcon(QPainter &, int number, const QRect &);
QIcon IconOf(int number); // for a title bar

} // namespace desk
