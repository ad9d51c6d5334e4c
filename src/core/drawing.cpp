/*
 * Draws in the windows of the desktop through one shared port, which holds the chosen window, its
 * clip, the text style and the font. M4SetPort fills the port, and the drawing functions then
 * fetch the window's surface for each operation. The position and kind of the pen lie outside the
 * port and survive a change of window, while clip and style do not. CreateScreenFonts names the
 * faces that PortSetTextStyle copies into the port.
 */
#include "core/drawing.h"

#include "core/needs.h"
#include "core/services.h"

#include <array>

namespace {

constexpr int paperFaceText = 2005, windowFaceText = 2006, labelFaceText = 2007;
constexpr int iconSize = 32, captionDrop = 28;

struct Port {
  int window = 0; // number of the window in the program; `shown` is its number on the desktop
  desk::WindowId shown = 0;
  PortClip clip;
  TextStyle style;
  desk::Font font;
} port;

// The position of the pen. PortLineTo moves it even if there is no window to draw in.
desk::Point pen;
// 0 has no colour: until PortPenKind is called, PortLineTo moves the pen without drawing.
int penKind = 0;

struct Fonts {
  desk::Font plain{.height = 12}, bold{.height = 12, .bold = true};
  std::string paperFace;
} fonts;

// Uses port.shown as it is, even 0, so functions that draw have to test it first.
desk::Surface &Surface() { return desktop->windows.surface(port.shown); }

// The four sides of a frame inside the rectangle. They do not overlap.
std::array<desk::Box, 4> SidesOf(const Rect &rect, int width) {
  // The corners belong to the upper and lower sides. For a box from 0,0 to 10,10 and width 1, the
  // left side runs only from 1 to 9.
  const auto [left, top, right, bottom] = BoxOf(rect);
  return {{{left, top, right, top + width},
           {left, bottom - width, right, bottom},
           {left, top + width, left + width, bottom - width},
           {right - width, top + width, right, bottom - width}}};
}

// For a kind without a colour the result is empty, and the callers draw nothing. This includes 5
// and 6, which PortPenKind replaces before they get here.
std::optional<desk::Colour> ColourOf(int kind) {
  switch (kind) {
  case Pen::white: return desk::Colour::white;
  case Pen::black: return desk::Colour::black;
  case Pen::grey: return desk::Colour::grey;
  case Pen::lightGrey: return desk::Colour::lightGrey;
  case Pen::edge: return desk::Colour::edge;
  case Pen::highlight: return desk::Colour::highlight;
  case Pen::paleGrey: return desk::Colour::paleGrey;
  default: return {};
  }
}

// The colours of a text and of the background below it; no background when the style is transparent.
std::pair<desk::Colour, std::optional<desk::Colour>> Inks() {
  // `inverse` wins over `faint` when both are set.
  const auto [ink, ground] = port.style.inverse ? std::pair(desk::Colour::white, desk::Colour::highlight)
                             : port.style.faint ? std::pair(desk::Colour::grey, desk::Colour::white)
                                                : std::pair(desk::Colour::black, desk::Colour::white);
  return {ink, port.style.transparent ? std::nullopt : std::optional(ground)};
}

std::string FirstNamed(std::string_view chosen, int text, std::string_view otherwise) {
  if (!chosen.empty()) return std::string(chosen);
  const str255 named = GetLangText(text);
  return named.empty() ? std::string(otherwise) : named.str();
}

} // namespace

// ---- port ----------------------------------------------------------------------------------------------------------

int M4GetPort() { return port.window; }

void M4SetPort(int window) {
  // Returning early keeps clip and style, so a DrawOn for the window already chosen does not
  // disturb the drawing around it.
  if (window == port.window) return;
  // WindowOnDesktop translates the program's window number into the desktop's. Numbers below 0, such as desk::frame,
  // are the same in both.
  const desk::WindowId shown = window > 0 ? WindowOnDesktop(window) : window;
  // If the window is not on the desktop, the port keeps 0 instead of its number, and M4GetPort
  // reports that none is chosen.
  port = {.window = shown ? window : 0, .shown = shown};
  // The assignment above has left the port with a font that has no face; this puts the plain
  // screen font there.
  PortSetTextStyle({});
  if (shown) Surface().clip({});
}

// The new clip replaces the old one and is not cut to it, so an inner clip can reach outside the
// outer one.
PortClip PortClipToRect(const Rect &rect) {
  const PortClip before = port.clip;
  PortRestoreClip(rect);
  return before;
}

// The clip is remembered even without a window. An empty `before` lifts the clipping.
void PortRestoreClip(const PortClip &before) {
  port.clip = before;
  if (port.shown) Surface().clip(before ? std::optional(BoxOf(*before)) : std::nullopt);
}

// ---- lines and areas -----------------------------------------------------------------------------------------------

void PortPenKind(int kind) { penKind = kind == 5 ? Pen::grey : kind == 6 ? Pen::black : kind; }

void PortMoveTo(int x, int y) { pen = {x, y}; }

void PortLineTo(int x, int y) {
  const desk::Point from = std::exchange(pen, {x, y});
  const auto colour = ColourOf(penKind);
  if (!port.shown || !colour) return;
  // A box ends before its right and lower edges, so 1 is added to include the end point: from 10,5
  // to 20,5 fills eleven pixels in one row.
  if (penKind != Pen::white && penKind != Pen::black)
    Surface().fill({from.x, from.y, x + 1, y + 1}, *colour);
  else
    Surface().line(from, pen, 1, *colour);
}

void PortLineToColor(int x, int y, bool red) {
  const desk::Point from = std::exchange(pen, {x, y});
  if (port.shown) Surface().line(from, pen, 1, red ? desk::Colour::red : desk::Colour::white);
}

void PortFrameRect(const Rect &rect, int width, int kind) {
  const auto colour = ColourOf(kind);
  if (!port.shown || !colour) return;
  // A width below 1 is drawn as 1.
  for (const desk::Box &side : SidesOf(rect, std::max(width, 1))) Surface().fill(side, *colour);
}

void PortFillRect(const Rect &rect, int pattern) {
  if (const auto colour = ColourOf(pattern); colour && port.shown) Surface().fill(BoxOf(rect), *colour);
}

void PortInvertRect(const Rect &rect) {
  if (port.shown) Surface().invert(BoxOf(rect));
}

void DrawFocusRectInWindow(int window, const Rect &rect) {
  // If this changes the window, the former one returns at the end with its clip and text style
  // reset.
  const DrawOn on(window);
  if (!port.shown) return;
  // Works only because the sides do not overlap: a corner inverted twice would look untouched.
  for (const desk::Box &side : SidesOf(rect, 1)) Surface().invert(side);
}

// ---- text and pictures ---------------------------------------------------------------------------------------------

void PortSetTextStyle(const TextStyle &style) {
  port.style = style;
  port.font = ScreenFont(style.bold);
}

void PortSetFont(const desk::Font &font) { port.font = font; }

int PortTextWidth(std::string_view text) { return Surface().textWidth(text, port.font); }

void PortDrawText(int x, int y, std::string_view text) {
  if (!port.shown) return;
  const auto [ink, ground] = Inks();
  // The surface wants the top of the text, so the base line is converted for height 12, that of
  // both screen fonts.
  Surface().text({x - 1, y - desk::baseline(12)}, text, port.font, ink, ground);
}

void PortDrawTextUpTo(int right, int y, std::string_view text) {
  if (!port.shown) return;
  const auto [ink, ground] = Inks();
  Surface().textUpTo({right - 1, y - desk::baseline(12)}, text, port.font, ink, ground);
}

void PortDrawIcon(int icon, int x, int y) {
  // Half of 32 is taken off both ways: an icon at 100,50 starts at 84,34.
  if (port.shown) Surface().icon(icon, {x - iconSize / 2, y - iconSize / 2});
}

void PortDrawPicture(const desk::Box &box, const desk::Picture &picture) {
  if (port.shown) Surface().picture(box, picture);
}

void PortDrawIconCaption(int icon, int x, int y, std::string_view caption) {
  PortDrawIcon(icon, x, y);
  // The base line of the caption lies 28 below the centre of the icon, which is 12 below its lower
  // edge.
  PortDrawText(x - PortTextWidth(caption) / 2, y + captionDrop, caption);
}

// ---- fonts ---------------------------------------------------------------------------------------------------------

void CreateScreenFonts(std::string_view paperFace, std::string_view windowFace) {
  fonts.paperFace = FirstNamed(paperFace, paperFaceText, "Times New Roman");
  fonts.plain.face = FirstNamed(windowFace, windowFaceText, "MS Sans Serif");
  // The company's choice of a window font does not reach the bold font, which takes its face from
  // the language file.
  fonts.bold.face = FirstNamed({}, labelFaceText, "MS Sans Serif");
  // The port holds a copy of its font, so the current style is set again to bring in the new
  // faces. This also ends a font set by PortSetFont.
  PortSetTextStyle(port.style);
}

const desk::Font &ScreenFont(bool bold) { return bold ? fonts.bold : fonts.plain; }

const std::string &PaperFace() {
  // An empty name means that no fonts have been created yet. The call then sets the screen fonts,
  // too.
  if (fonts.paperFace.empty()) CreateScreenFonts();
  return fonts.paperFace;
}
