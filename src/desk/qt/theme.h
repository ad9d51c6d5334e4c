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

// On a screen that is scaled by one and a half, a pixel of the program is one of the screen's or two. Here lines are
// equally thin everywhere, and what lies beside them begins where they end.
void FillEven(QPainter &, const QRect &, const QColor &);
void FrameEven(QPainter &, const QRect &, const QColor &); // a line inside the rectangle

// Always the same few faces, so that texts have the same widths on every machine. Pixels are dots on paper.
QFont FontOf(const Font &, Medium);

// The lines of a text lie as far apart for every face: its own measures would move the fields with it.
constexpr int TextHeight(int fontHeight) { return (fontHeight * 5 + 2) / 4; }

constexpr int ownFontHeight = 12; // of the layer's own texts: menus, titles, dialogs

void ApplyTheme(QApplication &);

inline QString TextOf(std::u16string_view text) {
  return QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
}
QString TextOf(Bytes);
std::string BytesOf(const QString &);

} // namespace desk
