// How the program looks: colours, fonts, and the style of the controls.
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

// Draw areas and thin lines. On a screen that is scaled by 1.5, lines are still equally thin, without gaps.
void FillEven(QPainter &, const QRect &, const QColor &);
void FrameEven(QPainter &, const QRect &, const QColor &); // draws a thin line inside the rectangle

// Uses only a few fonts, so that texts have the same widths on every machine. On paper, Font::height is in dots.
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
