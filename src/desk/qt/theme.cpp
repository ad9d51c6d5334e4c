/*
 * Translates the program's texts, colours and fonts into those of Qt, and gives Qt's controls
 * their look. ApplyTheme() installs the style, then the palette and the application's font. The
 * style draws with the same ColourOf() and FillEven() as the surfaces of windows, so both agree in
 * colours and in the thickness of lines. FontOf() keeps the fonts it has made in a table without a
 * lock, so it has to be called from one thread.
 */
#include "desk/qt/theme.h"

#include "desk/charset.h"

#include <QApplication>
#include <QFontDatabase>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleFactory>
#include <QStyleOption>

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace desk {

// fromUtf16() copies the characters, so the temporary result of ToUnicode() may vanish after this
// line.
QString TextOf(Bytes text) { return TextOf(std::u16string_view(ToUnicode(text))); }

std::string BytesOf(const QString &text) {
  // QString holds UTF-16, so its units can be read as char16_t in place. The length is passed
  // along, so a zero character does not end the text.
  return FromUnicode(
      std::u16string_view(reinterpret_cast<const char16_t *>(text.utf16()), static_cast<std::size_t>(text.size())));
}

// ---- colours --------------------------------------------------------------------------------------------------------

QColor ColourOf(Colour colour, Medium medium) {
  const bool screen = medium == Medium::screen;
  switch (colour) {
  case Colour::black: return screen ? 0x171B21 : 0x000000;
  case Colour::white: return 0xFFFFFF;
  case Colour::grey: return screen ? 0x98A1AD : 0x808080;
  case Colour::lightGrey: return screen ? 0xF1F3F5 : 0xC0C0C0;
  case Colour::red: return screen ? 0xC5221F : 0xFF0000;
  case Colour::blue: return screen ? 0x1D5FAF : 0x0000FF;
  case Colour::paleGrey: return screen ? 0xE4E7EB : 0xEBEBEB;
  case Colour::edge: return screen ? 0xC3CAD3 : 0x808080;
  case Colour::highlight: return screen ? 0x2B6CB0 : 0x000000;
  }
  // Reached only by a value outside the enumeration.
  return Qt::black;
}

static QColor Screen(Colour colour) { return ColourOf(colour, Medium::screen); }
static const QColor workspace = 0xCBD2DB; // the background behind the child windows

// ---- lines and areas ------------------------------------------------------------------------------------------------

namespace {

// The first pixel of a line or area, and the one after its last, in one direction.
struct Edges {
  qreal from, to;
};

// Converts the edges of a line or area to pixels of the screen. `origin` is the screen's pixel for the program's
// coordinate 0.
Edges EvenEdges(int from, int to, qreal scale, qreal origin) {
  constexpr int thickestLine = 2;
  const auto place = [&](int at) { return std::round(origin + at * scale); };
  if (to - from <= thickestLine) return {place(from), place(from) + std::max(std::floor((to - from) * scale), 1.0)};
  // An area begins where a thin line just before it would end. At scale 1.5 and origin 0, a line
  // at 4 covers pixel 6, so an area from 5 begins at 7. Rounding 7.5 would give 8 and leave a gap.
  return {place(from - 1) + std::max(std::floor(scale), 1.0), place(to)};
}

} // namespace

void FillEven(QPainter &p, const QRect &box, const QColor &colour) {
  // This transformation leads to the real pixels of the device, including the scale of the screen
  // and any shift of the painter.
  const QTransform screen = p.deviceTransform();
  const qreal scale = screen.m11();
  // Whole scales leave no fractions to round, and for turned or slanted drawing the edges do not
  // follow the pixels. Otherwise the horizontal scale serves both directions.
  if (scale == std::floor(scale) || screen.type() > QTransform::TxScale) return p.fillRect(box, colour);
  // QRect::right() is the last column inside the box, so the end is computed from the width.
  const Edges x = EvenEdges(box.left(), box.left() + box.width(), scale, screen.dx());
  const Edges y = EvenEdges(box.top(), box.top() + box.height(), scale, screen.dy());
  // The painter applies its transformation again, so the rounded edges are first converted back to
  // its coordinates. They then land on whole pixels.
  p.fillRect(screen.inverted().mapRect(QRectF(x.from, y.from, x.to - x.from, y.to - y.from)), colour);
}

void FrameEven(QPainter &p, const QRect &box, const QColor &colour) {
  FillEven(p, {box.left(), box.top(), box.width(), 1}, colour);
  // bottom() and right() are the last row and column inside the box: a frame 10 high that starts
  // at 0 has its lower line in row 9.
  FillEven(p, {box.left(), box.bottom(), box.width(), 1}, colour);
  FillEven(p, {box.left(), box.top(), 1, box.height()}, colour);
  FillEven(p, {box.right(), box.top(), 1, box.height()}, colour);
}

// ---- fonts ----------------------------------------------------------------------------------------------------------

// The program's own font. It is legible at 12 pixels, all its digits have the same width, and it has the letters of all
// character sets.
static const QString ownFace = QStringLiteral("Open Sans");

// Documents name fonts that may not be installed here. These replacements have the same widths.
static QString InstalledFace(const std::string &name) {
  static const std::unordered_map<std::string, const char *> twins = {
      {"Times New Roman", "Liberation Serif"}, {"Times", "Liberation Serif"},      {"Arial", "Liberation Sans"},
      {"Helvetica", "Liberation Sans"},        {"Courier New", "Liberation Mono"}, {"Courier", "Liberation Mono"}};
  // The list is read once, at the first call. A font that is added to Qt's database afterwards is
  // not found here, so it has to be added before.
  static const QStringList installed = QFontDatabase::families();
  const QString face = TextOf(Bytes(name));
  // The font that was asked for wins if it is installed. After that comes its replacement from the
  // table, and a name that is empty or unknown gets ownFace. Names in the table must match
  // exactly, including capitals.
  if (!name.empty() && installed.contains(face)) return face;
  const auto twin = twins.find(name);
  return twin == twins.end() ? ownFace : QLatin1String(twin->second);
}

QFont FontOf(const Font &font, Medium medium) {
  static std::unordered_map<std::string, QFont> made;
  const bool screen = medium == Medium::screen;
  // The key must contain whatever changes the font below. Bold Arial of height 12 on the screen is
  // "Arial/12b-s". The angle is missing on purpose: PainterSurface turns the painter, not the
  // font.
  const std::string key = font.face + '/' + std::to_string(font.height) + (font.bold ? 'b' : '-') +
                          (font.italic ? 'i' : '-') + (screen ? 's' : 'p');
  const auto found = made.find(key);
  if (found != made.end()) return found->second;
  QFont qt(InstalledFace(font.face));
  // Qt accepts only pixel sizes above 0.
  qt.setPixelSize(std::max(font.height, 1));
  qt.setWeight(!font.bold ? QFont::Normal : screen ? QFont::DemiBold : QFont::Bold);
  qt.setItalic(font.italic);
  // The outlined and inverted styles of OCR B have the same name, but machines can only read the regular one.
  if (font.face == "OCR B") qt.setStyleName(QStringLiteral("Regular"));
  // Makes letters on the screen sharp, whatever the user's settings for fonts are.
  qt.setHintingPreference(screen ? QFont::PreferVerticalHinting : QFont::PreferNoHinting);
  // Smooths the letters in shades of grey, without the coloured edges that subpixel smoothing
  // makes.
  qt.setStyleStrategy(QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
  return made[key] = qt;
}

// ---- controls -------------------------------------------------------------------------------------------------------

namespace {

// Qt's controls get the same flat look, with thin lines, as the parts of a window that the program draws itself.
class Style final : public QProxyStyle {
public:
  // The proxy style owns the Fusion style, which handles whatever is not overridden here.
  Style() : QProxyStyle(QStyleFactory::create(QStringLiteral("Fusion"))) {}

  // Qt computes the rectangles of title bars and scroll bars from these sizes. The drawing
  // functions below ask for those rectangles, so a size changed here also changes where the marks
  // are drawn.
  int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override {
    switch (metric) {
    case PM_ScrollBarExtent: return 15;
    case PM_TitleBarHeight: return 24;
    case PM_MdiSubWindowFrameWidth: return 4;
    case PM_SmallIconSize: return 16;
    default: return QProxyStyle::pixelMetric(metric, option, widget);
    }
  }

  int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                QStyleHintReturn *data) const override {
    switch (hint) {
    case SH_LineEdit_PasswordCharacter: return '*';
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_EtchDisabledText: return 0;
    default: return QProxyStyle::styleHint(hint, option, widget, data);
    }
  }

  void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *p,
                     const QWidget *widget) const override {
    const QRect box = option->rect;
    switch (element) {
    case PE_PanelButtonCommand: {
      const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
      const bool answersEnter = button && button->features & QStyleOptionButton::DefaultButton;
      const bool down = option->state & (State_Sunken | State_On), on = option->state & State_Enabled;
      // The first match wins: Enter or focus shows the highlight, even under the mouse. The mouse
      // matters only for an enabled button, so a disabled one keeps its pale edge.
      const Colour edge = answersEnter || option->state & State_HasFocus ? Colour::highlight
                          : on && option->state & State_MouseOver        ? Colour::grey
                                                                         : Colour::edge;
      // A disabled button looks grey even while it is switched on, because that is tested first.
      Panel(*p, box, Screen(edge), Screen(!on ? Colour::lightGrey : down ? Colour::paleGrey : Colour::white));
      return;
    }
    case PE_FrameFocusRect: return; // the edge of the control shows the focus
    case PE_Frame: return FrameEven(*p, box, Screen(Colour::edge));
    case PE_FrameWindow:
      p->fillRect(box, Screen(Colour::lightGrey));
      return FrameEven(*p, box, Screen(option->state & State_Active ? Colour::grey : Colour::edge));
    default: QProxyStyle::drawPrimitive(element, option, p, widget);
    }
  }

  void drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *p,
                          const QWidget *widget) const override {
    // Qt passes the option type that belongs to the control, so its number is checked before the
    // cast.
    if (control == CC_TitleBar)
      drawTitleBar(*static_cast<const QStyleOptionTitleBar *>(option), *p, widget);
    else if (control == CC_ScrollBar)
      drawScrollBar(*static_cast<const QStyleOptionSlider *>(option), *p, widget);
    else
      QProxyStyle::drawComplexControl(control, option, p, widget);
  }

private:
  // Draws a button or slider: an area with a thin line around it, without the corners.
  static void Panel(QPainter &p, const QRect &box, const QColor &edge, const QColor &face) {
    // The lines are drawn after the face and are one pixel shorter at both ends. A button 80 wide
    // gets a line of 78 at the top, and its corners keep the background, which makes them look
    // slightly round.
    p.fillRect(box.adjusted(1, 1, -1, -1), face);
    FillEven(p, {box.left() + 1, box.top(), box.width() - 2, 1}, edge);
    FillEven(p, {box.left() + 1, box.bottom(), box.width() - 2, 1}, edge);
    FillEven(p, {box.left(), box.top() + 1, 1, box.height() - 2}, edge);
    FillEven(p, {box.right(), box.top() + 1, 1, box.height() - 2}, edge);
  }

  // Draws a line through these points. Their coordinates count from the middle of the box.
  static void Mark(QPainter &p, const QRect &box, const QColor &colour, std::initializer_list<QPointF> points) {
    // Saving and restoring keeps the shift, the pen and the smoothing away from the caller's next
    // drawings.
    p.save();
    p.setRenderHint(QPainter::Antialiasing);
    // QRect::center() would round to a whole pixel. In a box 15 wide that starts at 0, the middle
    // is 7.5, so a mark from -3.5 to 4.5 runs from 4 to 12.
    p.translate(QRectF(box).center());
    p.setPen(QPen(colour, 1.3));
    p.drawPolyline(points.begin(), static_cast<int>(points.size()));
    p.restore();
  }

  void drawTitleBar(const QStyleOptionTitleBar &bar, QPainter &p, const QWidget *widget) const {
    const bool active = bar.titleBarState & Qt::WindowActive;
    const QRect inside = bar.rect.adjusted(1, 1, -1, 0);
    p.fillRect(bar.rect, Screen(active ? Colour::white : Colour::lightGrey));
    if (active) FillEven(p, QRect(inside.left(), inside.top(), inside.width(), 2), Screen(Colour::highlight));
    FrameEven(p, bar.rect.adjusted(0, 0, 0, 1), Screen(active ? Colour::grey : Colour::edge)); // no lower edge

    // Asks through proxy(), so that the rectangles follow the sizes from pixelMetric() above.
    const auto part = [&](SubControl which) { return proxy()->subControlRect(CC_TitleBar, &bar, which, widget); };
    // The title starts 8 pixels from the left. An icon takes pixels 5 to 20, and the text then
    // starts at 26.
    int left = inside.left() + 8;
    if (bar.subControls & SC_TitleBarSysMenu && bar.titleBarFlags & Qt::WindowSystemMenuHint && !bar.icon.isNull()) {
      bar.icon.paint(&p, QRect(inside.left() + 5, inside.center().y() - 6, 16, 16));
      left += 18;
    }
    const QRect label = part(SC_TitleBarLabel);
    QFont font = p.font();
    font.setWeight(QFont::DemiBold);
    p.setFont(font);
    p.setPen(Screen(active ? Colour::black : Colour::grey));
    // Leaves out the two rows of the highlight line at the top, and ends 4 pixels before the label
    // does. A title that is too long is cut with dots.
    const QRect room(left, inside.top() + 2, label.right() - left - 4, inside.height() - 2);
    p.drawText(room, Qt::AlignLeft | Qt::AlignVCenter,
               QFontMetrics(font).elidedText(bar.text, Qt::ElideRight, room.width()));

    const bool minimised = bar.titleBarState & Qt::WindowMinimized, maximised = bar.titleBarState & Qt::WindowMaximized;
    // Draws nothing for a button that the window lacks or that has no rectangle. The background is
    // filled before the mark, otherwise it would cover the mark.
    const auto button = [&](SubControl which, bool shown, std::initializer_list<QPointF> mark) {
      const QRect box = part(which);
      if (!shown || !box.isValid()) return;
      const bool under = bar.activeSubControls & which;
      if (under) p.fillRect(box, Screen(bar.state & State_Sunken ? Colour::edge : Colour::paleGrey));
      Mark(p, box, Screen(active || under ? Colour::black : Colour::grey), mark);
    };
    const auto has = [&](Qt::WindowType hint) { return (bar.titleBarFlags & hint) == hint; };
    button(SC_TitleBarMinButton, has(Qt::WindowMinimizeButtonHint) && !minimised, {{-4, 3.5}, {4.5, 3.5}});
    button(SC_TitleBarMaxButton, has(Qt::WindowMaximizeButtonHint) && !maximised,
           {{-3.5, -3.5}, {4.5, -3.5}, {4.5, 3.5}, {-3.5, 3.5}, {-3.5, -3.5}});
    // Drawn in one stroke: the first five points close the front square, and the others lead
    // around behind it, joined by slanted lines.
    button(SC_TitleBarNormalButton, minimised || maximised,
           {{-3.5, -0.5},
            {2.5, -0.5},
            {2.5, 4.5},
            {-3.5, 4.5},
            {-3.5, -0.5},
            {-0.5, -3.5},
            {5.5, -3.5},
            {5.5, 1.5},
            {2.5, 4.5}});
    const QRect close = part(SC_TitleBarCloseButton);
    // The cross needs two strokes, but one call draws a single unbroken line. The second stroke
    // must come after button(), whose background would otherwise cover it.
    button(SC_TitleBarCloseButton, true, {{-3.5, -3.5}, {4.5, 4.5}});
    if (close.isValid()) Mark(p, close, Screen(active ? Colour::black : Colour::grey), {{4.5, -3.5}, {-3.5, 4.5}});
  }

  void drawScrollBar(const QStyleOptionSlider &bar, QPainter &p, const QWidget *widget) const {
    const auto part = [&](SubControl which) { return proxy()->subControlRect(CC_ScrollBar, &bar, which, widget); };
    // Without a range to scroll, or when disabled, the bar gets pale arrows and no slider.
    const bool upright = bar.orientation == Qt::Vertical,
               moves = bar.maximum > bar.minimum && bar.state & State_Enabled;
    p.fillRect(bar.rect, Screen(Colour::lightGrey));
    FrameEven(p, bar.rect, Screen(Colour::edge));
    const QColor ink = Screen(moves ? Colour::black : Colour::edge);
    // `to` turns the arrow around. In an upright bar, 0 gives the heights 1.5, -1.5, 1.5, with the
    // tip at the top; 3 gives -1.5, 1.5, -1.5, with the tip at the bottom. In a flat bar the same
    // numbers point left and right.
    const auto arrow = [&](SubControl which, double to) {
      const QRect box = part(which);
      if (bar.activeSubControls & which && bar.state & State_Sunken)
        p.fillRect(box.adjusted(1, 1, -1, -1), Screen(Colour::edge));
      upright ? Mark(p, box, ink, {{-2.5, 1.5 - to}, {0.5, -1.5 + to}, {3.5, 1.5 - to}})
              : Mark(p, box, ink, {{1.5 - to, -2.5}, {-1.5 + to, 0.5}, {1.5 - to, 3.5}});
    };
    arrow(SC_ScrollBarSubLine, 0);
    arrow(SC_ScrollBarAddLine, 3);
    if (!moves) return;
    const bool held = bar.activeSubControls & SC_ScrollBarSlider && bar.state & (State_Sunken | State_MouseOver);
    const QRect slider = part(SC_ScrollBarSlider);
    // The slider is narrower than the bar: of a part 15 wide, 9 remain in the middle.
    Panel(p, upright ? slider.adjusted(3, 1, -3, -1) : slider.adjusted(1, 3, -1, -3),
          Screen(held ? Colour::grey : Colour::edge), Screen(held ? Colour::grey : Colour::edge));
  }
};

} // namespace

void ApplyTheme(QApplication &application) {
  // The application takes ownership of the style and deletes it.
  application.setStyle(new Style);
  QPalette palette;
  palette.setColor(QPalette::Window, Screen(Colour::lightGrey));
  palette.setColor(QPalette::Base, Screen(Colour::white));
  palette.setColor(QPalette::AlternateBase, Screen(Colour::lightGrey));
  palette.setColor(QPalette::Button, Screen(Colour::lightGrey));
  // QtWindows uses Dark for the area behind the child windows and for the blinking bar, and Mid
  // for the line around windows without a title bar.
  palette.setColor(QPalette::Dark, workspace);
  palette.setColor(QPalette::Mid, Screen(Colour::grey));
  palette.setColor(QPalette::Highlight, Screen(Colour::highlight));
  palette.setColor(QPalette::HighlightedText, Screen(Colour::white));
  // Without a group, setColor() changes the active, inactive and disabled colours together. So the
  // grey for disabled texts has to be set after this loop, or it would be overwritten.
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText})
    palette.setColor(role, Screen(Colour::black));
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
    palette.setColor(QPalette::Disabled, role, Screen(Colour::grey));
  application.setPalette(palette);
  Font own;
  own.height = ownFontHeight;
  // Goes through FontOf() like other texts, so menus and dialogs get the same replacement fonts
  // and smoothing.
  application.setFont(FontOf(own, Medium::screen));
}

} // namespace desk
