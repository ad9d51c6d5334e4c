#pragma once

#include <cstdint>

// A rectangle in the order in which window definitions and forms store it.
struct Rect {
  std::int16_t top = 0, left = 0, bottom = 0, right = 0;

  int width() const { return right - left; }
  int height() const { return bottom - top; }
  friend bool operator==(const Rect &, const Rect &) = default;
};
