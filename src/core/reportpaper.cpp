#include "core/reportpaper.h"

#include "core/needs.h"

namespace {

constexpr int pageText = 1533, programText = 1802, lastPageText = 1054, continuesText = 1414;
constexpr int nearestBlank = 3; // characters that a line may be shorter for the sake of whole words

// Takes as much of the text as fits into the width: up to a blank, or else with a hyphen.
str255 TakeLine(str255 &text, int width) {
  const int size = static_cast<int>(text.size()), textWidth = PrintTextWidth(text);
  if (textWidth <= width || size < 2) return std::exchange(text, {});
  for (int fits = std::max(size * std::max(width, 0) / textWidth, 3);; fits--) {
    str255 line = text, rest;
    const int blank = PStrLastBlankBefore(text, fits);
    if (blank > 1 && fits - blank <= nearestBlank) {
      PStrMoveTailTo(line, rest, blank);
    } else {
      PStrMoveTailTo(line, rest, fits - 1);
      line += "-";
    }
    if (fits > 3 && PrintTextWidth(line) > width) continue; // its letters are wider than those of the rest
    text = rest;
    return line;
  }
}

} // namespace

void ReportPaper::put(int x, std::string_view text, bool struck) {
  PrintTextAtLine(top + y, x, text);
  if (!struck) return;
  const int middle = PointsToDeviceY(top + y - 10) + PrintTextHeight() / 2;
  PrintLine({x, middle}, {x + PrintTextWidth(text), middle});
}

void ReportPaper::text(int column, std::optional<int> secondColumn, bool rightAligned, bool struck,
                       std::string_view text) {
  if (text.empty()) return;
  const int width = PrintTextWidth(text), x = xOf(column) - (rightAligned ? width : 0);
  if (x < lineEnd) lineFeed(lineHeight);
  lineEnd = secondColumn ? xOf(*secondColumn) : x + width;
  if (!secondColumn) return put(x, text, struck);
  str255 rest = text;
  put(x, TakeLine(rest, lineEnd - xOf(column)), struck);
  while (!rest.empty()) {
    lineFeed(lineHeight);
    lineEnd = xOf(*secondColumn);
    put(x, TakeLine(rest, lineEnd - xOf(column)), struck);
  }
}

void ReportPaper::rule(int fromColumn, int toColumn, int y) {
  const int height = PointsToDeviceY(top + y - 8);
  PrintLine({xOf(fromColumn), height}, {xOf(toColumn), height});
}

void ReportPaper::footer(int page, bool last) {
  SelectPrintFont(true);
  y = length + 20;
  const std::string number = GetLangText(pageText).str() + std::to_string(page);
  PrintTextAtLine(top + y, xOf(1) - PrintTextWidth(number), number);
  std::string name = GetLangText(programText).str();
  if (last || page == 1) name += " (" + GetLangText(last ? lastPageText : continuesText).str() + ") ";
  PrintTextAtLine(top + y, xOf(0), name);
  SelectPrintFont(false);
}
