// The columns of rows and lists: as wide as what they hold, while a text takes the room that is left. What stands
// behind it keeps its distance from the right edge, also when the window grows.
#pragma once

#include "definitions/compiler/windowdraft.h"

#include <span>

// The left edges of columns that fill a width. One may grow, and what stands behind it then counts from the right, below
// zero; without one (-1) all grow alike.
std::vector<int> ShareColumns(std::span<const int> widths, int growing, int width);

// Takes from the widest ones until all fit, but leaves each what it needs at least.
void NarrowColumns(std::span<int> widths, std::span<const int> least, int width);

struct WindowColumn {
  const ColumnSource *source = nullptr;
  const FieldDesc *field = nullptr; // none for a text
  FieldType type = ftLabel;
  int length = 0, width = 0, least = 0, x = 0;
  std::string caption;
  WindowColumn *above = nullptr; // in a row of another kind: the column of ordinary rows that it begins with
};

// The rows of a record or of settings.
class WindowRows {
public:
  explicit WindowRows(WindowDraft &draft);

  int width();                          // that they need, without the scroll bar
  int tabs() const { return tabs_; }    // 0: all columns are always there
  void put(const Rect &box, int width); // as in the builder

private:
  std::vector<WindowColumn *> shown(int tab); // of ordinary rows
  void alignOtherKinds();
  void share(int tab, int width);

  WindowDraft &draft_;
  std::vector<WindowColumn> columns_;
  int tabs_ = 0;
};

// A list of records. Captions and choices are those of the window for one of them.
class WindowList {
public:
  explicit WindowList(WindowDraft &draft);

  int width() const;
  void put(int width);

private:
  void keepNames();

  WindowDraft &draft_;
  std::vector<WindowColumn> columns_;
};
