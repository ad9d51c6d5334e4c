// The contents of a report window: all texts and drawn lines of a report, with their positions. So any part of a long
// report can be shown, searched and clicked on at once.
//
// Heights are pixels from the top of the report. If two texts of a line would touch or overlap, the second text and
// everything after it move down by a line.
#pragma once

#include "output/calls.h"
#include "output/columns.h"

#include <functional>
#include <span>
#include <vector>

class ReportView {
public:
  struct Item {
    // Example: the report has put this text 200 pixels below its top (`written`). The window shows it at 215 (`y`),
    // because two texts above it would have overlapped, and now take two lines.
    std::int32_t written = 0, y = 0;
    std::int32_t link = -1; // what a click opens, see Link in report.h
    std::int16_t linkKind = 0;
    std::int16_t column = 0, lastColumn = -1; // lastColumn: where a drawn line ends, -1 for a text
    std::int16_t lineHeight = 0;
    std::int16_t pen = 0; // the pen of a drawn line, 0 for a text
    bool right = false, struck = false;
    std::uint8_t size = 0;
    std::uint32_t text = 0; // where the text begins in texts_
  };

  // Both functions return false if the report is too long.
  bool addText(int y, int lineHeight, const Place &place, std::string_view text);
  bool addRule(int y, int column, int lastColumn, int pen);

  // Works out where all texts and drawn lines are in a window. `widthOf` measures a text in the window's font.
  void layOut(const ColumnLayout &columns, const std::function<int(std::string_view)> &widthOf);

  std::span<const Item> items() const { return items_; }
  std::string_view textOf(const Item &item) const { return {texts_.data() + item.text, item.size}; }
  int height() const { return items_.empty() ? 0 : items_.back().y; }

  std::span<const Item> from(int y) const; // items that are shown at y or below
  // The index of the next item behind `after` that contains the text, in small letters or capitals; -1: there is none.
  int find(std::string_view text, int after) const;

private:
  std::vector<Item> items_;
  std::string texts_;
};
