// Widths of the columns of rows and lists. Each is as wide as its values need, except for one text column, which takes
// the room that is left and grows with the window. The columns behind it keep their distance from the right edge.
#pragma once

#include "definitions/compiler/windowdraft.h"

#include <span>

// Returns the left edge of each column. One column can grow with the window (`growing`; -1: none). The edges of the
// columns to the right of it are negative: they count from the right edge of the table.
std::vector<int> ShareColumns(std::span<const int> widths, int growing, int width);

// Makes the widest columns narrower until all fit into `width`, but none narrower than its `least`.
void NarrowColumns(std::span<int> widths, std::span<const int> least, int width);

struct WindowColumn {
  const ColumnSource *source = nullptr;
  const FieldDesc *field = nullptr; // null: every row shows the caption as a fixed text
  FieldType type = ftLabel;
  int length = 0, width = 0, least = 0, x = 0;
  std::string caption;
  // If this is set, the column has no `x` of its own: it is placed exactly below the column `above`.
  WindowColumn *above = nullptr;
};

// Lays out the columns for the rows of a record, or of settings that are a list of rows.
class WindowRows {
public:
  explicit WindowRows(WindowDraft &draft);

  int width();                       // width that the columns need, without the scroll bar
  int tabs() const { return tabs_; } // number of tabs; 0: all columns are always visible
  void put(const Rect &box, int width);

private:
  std::vector<WindowColumn *> shown(int tab); // the columns that ordinary rows (kind 1) have on this tab
  void alignOtherKinds();
  void share(int tab, int width);

  WindowDraft &draft_;
  std::vector<WindowColumn> columns_;
  int tabs_ = 0;
};

// Lays out the columns of a list of records. Their captions come from the window that shows a single record.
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
