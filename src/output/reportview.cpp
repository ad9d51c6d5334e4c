#include "output/reportview.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::size_t longestReport = 1 << 23; // the most items (texts and drawn lines) that a report may have
constexpr int disorder = 4;                    // items are sorted by `y`, but may be out of order by up to 4 pixels

// Whether the text contains a number with decimals, such as 12.50.
bool HasDecimals(std::string_view text) {
  const std::string_view point = formats.decimalSeparator;
  const std::size_t at = point.empty() ? text.npos : text.rfind(point);
  return at != text.npos && at > 0 && at + 1 < text.size() && IsDigit(text[at - 1]) && IsDigit(text[at + 1]);
}
str255 WithoutThousands(std::string_view text) {
  return formats.thousandsSeparator.empty() ? str255(text) : PStrRemoveChar(text, formats.thousandsSeparator[0]);
}

std::int16_t Short(int number) { return static_cast<std::int16_t>(std::clamp(number, -1, INT16_MAX)); }

} // namespace

bool ReportView::addText(int y, int lineHeight, const Place &place, std::string_view text) {
  if (items_.size() >= longestReport) return false;
  text = text.substr(0, str255::capacity);
  items_.push_back({.written = y,
                    .y = y,
                    .link = place.link,
                    .linkKind = Short(place.linkKind),
                    .column = Short(place.column),
                    .lineHeight = Short(lineHeight),
                    .right = place.alignment == 1,
                    .struck = place.struck,
                    .size = static_cast<std::uint8_t>(text.size()),
                    .text = static_cast<std::uint32_t>(texts_.size())});
  texts_ += text;
  return true;
}

bool ReportView::addRule(int y, int column, int lastColumn, int pen) {
  if (items_.size() >= longestReport) return false;
  items_.push_back({.written = y, .y = y, .column = Short(column), .lastColumn = Short(lastColumn), .pen = Short(pen)});
  return true;
}

void ReportView::layOut(const ColumnLayout &columns, const std::function<int(std::string_view)> &widthOf) {
  // The width of a text is taken as the sum of its letters' widths. Measuring every text would take longer than writing
  // the report. The real width is never larger, so texts do not overlap.
  std::array<int, 256> widths;
  for (int c = 0; c < 256; c++) {
    const char letter = static_cast<char>(c);
    widths[c] = widthOf({&letter, 1});
  }
  int written = 0, shift = 0, lineEnd = 0;
  for (Item &item : items_) {
    if (item.written != written) lineEnd = 0;
    written = item.written;
    if (item.pen == 0) {
      int width = 0;
      for (const unsigned char c : textOf(item)) width += widths[c];
      const int x = columns.x(item.column), start = item.right ? x - width : x;
      if (lineEnd > 0 && start < lineEnd + widths[' ']) shift += item.lineHeight;
      lineEnd = start + width;
    }
    item.y = item.written + shift;
  }
}

std::span<const ReportView::Item> ReportView::from(int y) const {
  const auto first = std::ranges::lower_bound(items_, y - disorder, {}, &Item::y);
  return {first, items_.end()};
}

int ReportView::find(std::string_view text, int after) const {
  const bool isAmount = HasDecimals(text);
  const auto has = [&](std::string_view shown) {
    return text.empty() || PStrFindNoCase(shown, text) > 0 ||
           (isAmount && HasDecimals(shown) && PStrFindNoCase(WithoutThousands(shown), text) > 0);
  };
  for (std::size_t i = after + 1; i < items_.size(); i++)
    if (items_[i].pen == 0 && has(textOf(items_[i]))) return static_cast<int>(i);
  return -1;
}
