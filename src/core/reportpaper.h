// The page of a report on paper, as the report writer fills it: texts at columns, rules, the footer.
//
// The writer tells where its columns are and how a line is fed, which may end the page and start the next one.
#pragma once

#include "core/printing.h"

class ReportPaper {
public:
  int left = 0, top = 0;                    // margins: dots, points
  int length = 0;                           // points that a page has room for
  std::function<int(int column)> columnX;   // dots from the left margin; column 0 is the left edge, 1 the right one
  std::function<void(int height)> lineFeed; // in points

  int y = 0;          // points below the top margin
  int lineHeight = 0; // points
  int lineEnd = 0;    // dots: the right end of the last text on the line

  // A text that would start before the end of the last one goes one line down. With a second column the text is
  // broken into lines that fit between the two.
  void text(int column, std::optional<int> secondColumn, bool rightAligned, bool struck, std::string_view text);
  void rule(int fromColumn, int toColumn, int y);
  // The name of the program, whether the report goes on, and the page's number.
  void footer(int page, bool last);

private:
  int xOf(int column) const { return left + columnX(column); }
  void put(int x, std::string_view text, bool struck);
};
