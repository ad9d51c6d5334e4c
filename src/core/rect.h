// Rectangles of windows and forms, in pixels.
#pragma once

#include <algorithm>
#include <cstdint>

// A rectangle, with its sides in the order in which the language file and forms store them. `right` and `bottom` are
// the first pixels outside.
struct Rect {
  std::int16_t top = 0, left = 0, bottom = 0, right = 0;

  int width() const { return right - left; }
  int height() const { return bottom - top; }
  friend bool operator==(const Rect &, const Rect &) = default;
};

constexpr Rect InitRect(int left, int top, int right, int bottom) {
  return {static_cast<std::int16_t>(top), static_cast<std::int16_t>(left), static_cast<std::int16_t>(bottom),
          static_cast<std::int16_t>(right)};
}
// The rectangle between two opposite corners, given in any order.
constexpr Rect NormRect(int x1, int y1, int x2, int y2) {
  return InitRect(std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2));
}
constexpr Rect GrowRect(const Rect &rect, int by) {
  return InitRect(rect.left - by, rect.top - by, rect.right + by, rect.bottom + by);
}
inline bool RectsIntersect(const Rect &a, const Rect &b) {
  return std::max(a.left, b.left) < std::min(a.right, b.right) && std::max(a.top, b.top) < std::min(a.bottom, b.bottom);
}
