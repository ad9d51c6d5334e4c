// The contents of a report window: every text and rule of a report with its place, so that any part of it can be shown,
// searched and clicked on at once, however long the report is.
//
// Heights are pixels from the top of the report. Texts keep the lines that the report wrote them on, unless one would
// begin less than a blank behind the text before it; then it goes one line down, and all that follows with it.
#pragma once

#include "output/calls.h"
#include "output/columns.h"

#include <functional>
#include <span>
#include <vector>

class ReportView {
public:
  struct Item {
    std::int32_t written = 0, y = 0; // as the report wrote it, and where it is shown
    std::int32_t link = -1;          // what a click opens, see Link in report.h
    std::int16_t linkKind = 0;
    std::int16_t column = 0, lastColumn = -1; // a rule has both
    std::int16_t lineHeight = 0;
    std::int16_t pen = 0; // 0: a text
    bool right = false, struck = false;
    std::uint8_t size = 0;
    std::uint32_t text = 0; // where it begins in the texts
  };

  // False: the report is too long.
  bool addText(int y, int lineHeight, const Place &place, std::string_view text);
  bool addRule(int y, int column, int lastColumn, int pen);

  // The widths of texts are those of the window's font.
  void layOut(const ColumnLayout &columns, const std::function<int(std::string_view)> &widthOf);

  std::span<const Item> items() const { return items_; }
  std::string_view textOf(const Item &item) const { return {texts_.data() + item.text, item.size}; }
  int height() const { return items_.empty() ? 0 : items_.back().y; }

  std::span<const Item> from(int y) const; // those that are shown at y or below, in their order
  // The next text that contains the other one in any case; -1: there is none. Items count from 0.
  int find(std::string_view text, int after) const;

private:
  std::vector<Item> items_;
  std::string texts_;
};
