#pragma once

#include <algorithm>
#include <cstdint>

// A rectangle in the order in which window definitions and forms store it. Right and bottom lie outside.
struct Rect {
  std::int16_t top = 0, left = 0, bottom = 0, right = 0;

  int width() const { return right - left; }
  int height() const { return bottom - top; }
  friend bool operator==(const Rect &, const Rect &) = default;
};

inline bool RectsIntersect(const Rect &a, const Rect &b) {
  return std::max(a.left, b.left) < std::min(a.right, b.right) && std::max(a.top, b.top) < std::min(a.bottom, b.bottom);
}
inline Rect RectUnion(const Rect &a, const Rect &b) {
  return {std::min(a.top, b.top), std::min(a.left, b.left), std::max(a.bottom, b.bottom), std::max(a.right, b.right)};
}
