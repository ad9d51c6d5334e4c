// Functions that draw in a window. M4SetPort chooses the window; while none is chosen, nothing is drawn. Use DrawOn to
// draw in a window and return to the one before:
//
//   const DrawOn port(window);
//   PortFillRect(box, Pen::white);
//   PortDrawText(box.left + 4, box.top + 13, "Total");
//
// Coordinates are pixels of the window.
#pragma once

#include "core/rect.h"
#include "core/text.h"
#include "desk/desktop.h"

inline desk::Box BoxOf(const Rect &rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
constexpr Rect RectOf(const desk::Box &box) { return InitRect(box.left, box.top, box.right, box.bottom); }

// ---- port ----------------------------------------------------------------------------------------------------------

// The window that is being drawn in, 0 for none. Below 0 it is a part of the main window, such as desk::upperBar.
int M4GetPort();
// Chooses the window to draw in, and resets clipping and text style. Does nothing if the window is chosen already.
void M4SetPort(int window);

class DrawOn {
public:
  explicit DrawOn(int window) : before_(M4GetPort()) { M4SetPort(window); }
  ~DrawOn() { M4SetPort(before_); }
  DrawOn(const DrawOn &) = delete;

private:
  int before_;
};

using PortClip = std::optional<Rect>;
PortClip PortClipToRect(const Rect &rect); // returns the previous clip, for PortRestoreClip
void PortRestoreClip(const PortClip &before = {});

// ---- lines and areas -----------------------------------------------------------------------------------------------

// Kinds of pens and of fillings. Reports also use the pens 5 and 6, which are drawn as grey and black.
namespace Pen {
enum Kind { white = 1, black = 2, grey = 3, lightGrey = 4, edge = 7, highlight = 8, paleGrey = 9 };
}

// Lines include both end points. Draw diagonal lines only in black or white: with other pens, PortLineTo fills the
// whole rectangle between the two points.
void PortPenKind(int kind);
void PortMoveTo(int x, int y);
void PortLineTo(int x, int y);
void PortLineToColor(int x, int y, bool red); // `red` false: white; one pixel wide, whatever the pen

void PortFrameRect(const Rect &rect, int width = 1, int pen = Pen::black); // draws the frame inside the rectangle
void PortFillRect(const Rect &rect, int pattern);                          // `pattern`: a Pen::Kind
void PortInvertRect(const Rect &rect);
void DrawFocusRectInWindow(int window, const Rect &rect); // inverts an outline: drawing it again removes it

// ---- text and pictures ---------------------------------------------------------------------------------------------

struct TextStyle {
  bool bold = false;        // as on buttons and labels
  bool transparent = false; // false: draws a background, too
  bool inverse = false;     // white text on the background of selected rows
  bool faint = false;       // grey, for commands and fields that the user cannot use now
};
void PortSetTextStyle(const TextStyle &style);
void PortSetFont(const desk::Font &font); // replaces the font until PortSetTextStyle is called

int PortTextWidth(std::string_view text);
void PortDrawText(int x, int y, std::string_view text);         // y is the base line
void PortDrawTextUpTo(int right, int y, std::string_view text); // the text ends at `right`
void PortDrawIcon(int icon, int x, int y);                      // centred on this point
void PortDrawPicture(const desk::Box &box, const desk::Picture &picture);
void PortDrawIconCaption(int icon, int x, int y, std::string_view caption);

// ---- fonts ---------------------------------------------------------------------------------------------------------

// Sets the fonts for paper and windows that the company has chosen. For an empty name, uses the font that the language
// file names.
void CreateScreenFonts(std::string_view paperFace = {}, std::string_view windowFace = {});
const desk::Font &ScreenFont(bool bold = false);
const std::string &PaperFace();
