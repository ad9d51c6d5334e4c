// The program's own pictures, by number; icons.svg contains them. All are 32 x 32, except number 1, the picture of the
// about window.
#pragma once

#include <QIcon>

class QPainter;

namespace desk {

QSize IconSize(int number); // empty if there is no icon with this number
void DrawIcon(QPainter &, int number, const QRect &);
QIcon IconOf(int number); // the icon for a title bar

} // namespace desk
