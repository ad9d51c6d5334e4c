// The program's own pictures, by number: icons.svg holds them all, 32 x 32 each.
#pragma once

#include <QIcon>

class QPainter;

namespace desk {

void DrawIcon(QPainter &, int number, const QRect &); // nothing when there is none of that number
QIcon IconOf(int number);

} // namespace desk
