// Drawing in windows. The program has one port, which stands on one window; whoever needs it for another one puts it
// back:
//
//   const DrawOn port(window);
//   PortFillRect(box, Pen::white);
//   PortDrawText(box.left + 4, box.top + 13, "Total");
//
// Coordinates are pixels of the window. Without a port everything here does nothing.
#pragma once

#include "core/rect.h"
#include "core/text.h"
#include "desk/desktop.h"

inline desk::Box BoxOf(const Rect &rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
constexpr Rect RectOf(const desk::Box &box) { return InitRect(box.left, box.top, box.right, box.bottom); }

// ---- port ----------------------------------------------------------------------------------------------------------

int M4GetPort(); // the number of its window, or desk::upperBar and the like; 0: none
// Starts afresh: without clipping, with plain text on white. Nothing when the port stands there already.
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
PortClip PortClipToRect(const Rect &rect); // what held before, for PortRestoreClip
void PortRestoreClip(const PortClip &before = {});

// ---- lines and areas -----------------------------------------------------------------------------------------------

// Kinds of pens and of fillings. Reports have two pens more, 5 and 6, which look like 3 and 2.
namespace Pen {
enum Kind { white = 1, black = 2, grey = 3, lightGrey = 4, edge = 7, highlight = 8, paleGrey = 9 };
}

// A line with both its ends; the grey pens fill the box between them.
void PortPenKind(int kind);
void PortMoveTo(int x, int y);
void PortLineTo(int x, int y);
void PortLineToColor(int x, int y, bool red); // red or white, one pixel wide, whatever the pen

void PortFrameRect(const Rect &rect, int width = 1, int pen = Pen::black); // inside the rectangle
void PortFillRect(const Rect &rect, int pattern);                          // of Pen; others draw nothing
void PortInvertRect(const Rect &rect);
void DrawFocusRectInWindow(int window, const Rect &rect); // an outline; drawn twice it is gone

// ---- text and pictures ---------------------------------------------------------------------------------------------

struct TextStyle {
  bool bold = false;        // as on buttons and labels
  bool transparent = false; // else on a ground of its own
  bool inverse = false;     // white on the ground of selected rows
  bool faint = false;       // of what cannot be used
};
void PortSetTextStyle(const TextStyle &style);
void PortSetFont(const desk::Font &font); // any other one, until the style is set again

int PortTextWidth(std::string_view text);
void PortDrawText(int x, int y, std::string_view text);         // y is the base line
void PortDrawTextUpTo(int right, int y, std::string_view text); // the same, but it ends there
void PortDrawIcon(int icon, int x, int y);                      // round this point
void PortDrawPicture(const desk::Box &box, const desk::Picture &picture);
void PortDrawIconCaption(int icon, int x, int y, std::string_view caption);

// ---- fonts ---------------------------------------------------------------------------------------------------------

// The faces that the company has chosen for paper and windows; the language names those that are left empty.
void CreateScreenFonts(std::string_view paperFace = {}, std::string_view windowFace = {});
const desk::Font &ScreenFont(bool bold = false);
const std::string &PaperFace();
