// Figures below each other end on the same point, also while they are typed. A desktop with a screen does that beside
// what desktop.h asks of every desktop; without one, whole pixels are exact.
#pragma once

#include "desk/desktop.h"

namespace desk {

class FigureSurface {
public:
  virtual ~FigureSurface() = default;
  // As Surface::text, but the text ends there, to the fraction of a pixel.
  virtual void textUpTo(Point topRight, Bytes, const Font &, Colour ink, std::optional<Colour> ground) = 0;
};

class FigureWindows {
public:
  virtual ~FigureWindows() = default;
  // The text of the editor stands where textUpTo() would draw it at (box.right - 1, box.top).
  virtual void alignRight(ControlId editor) = 0;
};

} // namespace desk
