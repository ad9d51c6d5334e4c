#include "desk/qt/theme.h"

#include "desk/charset.h"

#include <QApplication>
#include <QFontDatabase>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleFactory>
#include <QStyleOption>

#include <unordered_map>

namespace desk {

QString TextOf(Bytes text) { return TextOf(std::u16string_view(ToUnicode(text))); }

std::string BytesOf(const QString &text) {
  return FromUnicode(std::u16string_view(reinterpret_cast<const char16_t *>(text.utf16()), static_cast<std::size_t>(text.size())));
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
  return Qt::black;
}

static QColor Screen(Colour colour) { return ColourOf(colour, Medium::screen); }
static const QColor workspace = 0xCBD2DB; // behind the windows

// ---- fonts ----------------------------------------------------------------------------------------------------------

// The face of the program: legible at 12 pixels, figures of one width, and it has the letters of every character set.
static const QString ownFace = QStringLiteral("Open Sans");

// Documents name faces that this system has under other names, with the same widths.
static QString InstalledFace(const std::string &name) {
  static const std::unordered_map<std::string, const char *> twins = {{"Times New Roman", "Liberation Serif"},
                                                                      {"Times", "Liberation Serif"},
                                                                      {"Arial", "Liberation Sans"},
                                                                      {"Helvetica", "Liberation Sans"},
                                                                      {"Courier New", "Liberation Mono"},
                                                                      {"Courier", "Liberation Mono"}};
  static const QStringList installed = QFontDatabase::families();
  const QString face = TextOf(Bytes(name));
  if (!name.empty() && installed.contains(face)) return face;
  const auto twin = twins.find(name);
  return twin == twins.end() ? ownFace : QLatin1String(twin->second);
}

QFont FontOf(const Font &font, Medium medium) {
  static std::unordered_map<std::string, QFont> made;
  const bool screen = medium == Medium::screen;
  const std::string key = font.face + '/' + std::to_string(font.height) + (font.bold ? 'b' : '-') +
                          (font.italic ? 'i' : '-') + (screen ? 's' : 'p');
  const auto found = made.find(key);
  if (found != made.end()) return found->second;
  QFont qt(InstalledFace(font.face));
  qt.setPixelSize(std::max(font.height, 1));
  qt.setWeight(!font.bold ? QFont::Normal : screen ? QFont::DemiBold : QFont::Bold);
  qt.setItalic(font.italic);
  // Sharp rows on the screen, and not by the taste of each machine.
  qt.setHintingPreference(screen ? QFont::PreferVerticalHinting : QFont::PreferNoHinting);
  qt.setStyleStrategy(QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
  return made[key] = qt;
}

// ---- controls -------------------------------------------------------------------------------------------------------

namespace {

class Style final : public QProxyStyle {
public:
  Style() : QProxyStyle(QStyleFactory::create(QStringLiteral("Fusion"))) {}

  int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override {
    switch (metric) {
    case PM_ScrollBarExtent: return 15;
    case PM_TitleBarHeight: return 24;
    case PM_MdiSubWindowFrameWidth: return 4;
    case PM_SmallIconSize: return 16;
    default: return QProxyStyle::pixelMetric(metric, option, widget);
    }
  }

  int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *data) const override {
    switch (hint) {
    case SH_LineEdit_PasswordCharacter: return '*';
    case SH_ScrollBar_LeftClickAbsolutePosition: return 0;
    case SH_DialogButtonBox_ButtonsHaveIcons: return 0;
    case SH_EtchDisabledText: return 0;
    default: return QProxyStyle::styleHint(hint, option, widget, data);
    }
  }
};

} // namespace

void ApplyTheme(QApplication &application) {
  application.setStyle(new Style);
  QPalette palette;
  palette.setColor(QPalette::Window, Screen(Colour::lightGrey));
  palette.setColor(QPalette::Base, Screen(Colour::white));
  palette.setColor(QPalette::AlternateBase, Screen(Colour::lightGrey));
  palette.setColor(QPalette::Button, Screen(Colour::lightGrey));
  palette.setColor(QPalette::Dark, workspace);
  palette.setColor(QPalette::Highlight, Screen(Colour::highlight));
  palette.setColor(QPalette::HighlightedText, Screen(Colour::white));
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText})
    palette.setColor(role, Screen(Colour::black));
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
    palette.setColor(QPalette::Disabled, role, Screen(Colour::grey));
  application.setPalette(palette);
  Font own;
  own.height = ownFontHeight;
  application.setFont(FontOf(own, Medium::screen));
}

} // namespace desk
