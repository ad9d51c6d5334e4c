// How the program looks: colours, faces and the style of the controls, in one place.
#pragma once

#include "desk/desktop.h"

#include <QColor>
#include <QFont>
#include <QString>

class QApplication;
class QPainter;

namespace desk {

enum class Medium { screen, paper };

QColor ColourOf(Colour, Medium);

// On a screen that is scaled by 1.5, a pixel of the program would cover one or two pixels of the screen. These
// functions draw all lines equally thin, and areas next to a line begin exactly where it ends.
void FillEven(QPainter &, const QRect &, const QColor &);
void FrameEven(QPainter &, const QRect &, const QColor &); // draws a thin line inside the rectangle

// Only a few fonts are used, so that texts have the same widths on every machine. On paper the height is in dots.
QFont FontOf(const Font &, Medium);

// The height of a line depends only on the size of the font. If it depended on the font itself, fields would move when
// the company chooses another font.
constexpr int TextHeight(int fontHeight) { return (fontHeight * 5 + 2) / 4; }

constexpr int ownFontHeight = 12; // for texts of the desktop itself: menus, titles, dialogs

void ApplyTheme(QApplication &);

inline QString TextOf(std::u16string_view text) {
  return QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
}
QString TextOf(Bytes);
std::string BytesOf(const QString &);

} // namespace desk
