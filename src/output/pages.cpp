#include "output/pages.h"

#include "core/userbreak.h"
#include "definitions/language.h"
#include "texts/ReportPages.h"

constexpr int heightOfLine = 15;

PagedMedium::HeaderLine &PagedMedium::headerLine(int line) {
  if (line >= static_cast<int>(header_.size())) header_.resize(line + 1);
  return header_[line];
}
void PagedMedium::headerLeft(int line, std::string_view text) {
  line == goingOnLine ? goingOn_ = text : headerLine(line).left = text;
}
void PagedMedium::headerRight(int line, std::string_view text) { headerLine(line).right = text; }

std::vector<PagedMedium::HeaderLine> PagedMedium::header() const {
  std::vector<HeaderLine> lines = header_;
  if (!lines.empty()) lines[0].right += "    " + GetLangText(texts::ReportPages::Page).str() + std::to_string(page_);
  return lines;
}

void PagedMedium::needRoom(int height) {
  if (y + height > length) pageBreak(false);
  if (pageOpen_ || userBreak) return;
  pageOpen_ = true;
  page_++;
  y = 0;
  beginPage();
  if (!readsHeadings_) repeatHeadings();
}

// ---- headings -------------------------------------------------------------------------------------------------------

// Only reports with a header have column headings, which are repeated on every page. A voucher, for example, has
// neither.
void PagedMedium::headerDone() {
  headings_.clear();
  readsHeadings_ = !header_.empty();
}

void PagedMedium::text(const Place &place, std::string_view text) {
  if (readsHeadings_ && !text.empty()) {
    if (headings_.empty()) headings_.emplace_back();
    headings_.back().texts.emplace_back(place, text);
  }
  putText(place, text);
  hasRule_ = false;
}

void PagedMedium::lineFeed(int height) {
  // Column headings end with a drawn line. No drawn line within five lines means no column headings.
  constexpr std::size_t mostHeadings = 5;
  if (readsHeadings_ && !headings_.empty()) {
    headings_.back().height = height;
    headings_.emplace_back();
    if (headings_.size() > mostHeadings) dropHeadings();
  }
  endLine(height);
}

void PagedMedium::rule(int lastColumn, int pen) {
  readsHeadings_ = false;
  needRoom();
  // If a new page has just begun, it already has a rule below its column headings. So no second one is drawn.
  if (!std::exchange(hasRule_, false)) drawRule(lastColumn, pen);
}
void PagedMedium::ruleBetween(int column, int lastColumn, int pen) {
  readsHeadings_ = false;
  drawRuleBetween(column, lastColumn, pen);
}

void PagedMedium::dropHeadings() {
  headings_.clear();
  readsHeadings_ = false;
}

// Prints the column headings again at the top of a new page. If they are higher than a page, they need another page, on
// which they are not repeated: otherwise this would never end.
void PagedMedium::repeatHeadings() {
  if (std::exchange(repeatsHeadings_, true)) return;
  for (const HeadingLine &line : headings_) {
    if (line.height == 0) continue;
    openLine(line.height);
    for (const auto &[place, text] : line.texts) putText(place, text);
    endLine(line.height);
  }
  hasRule_ = !headings_.empty();
  if (hasRule_) drawRule(1, lightRule);
  if (!goingOn_.empty()) {
    hasRule_ = false;
    openLine(heightOfLine);
    putText({}, goingOn_.str() + " (" + GetLangText(texts::ReportPages::Continued).str() + ")");
    endLine(heightOfLine);
  }
  repeatsHeadings_ = false;
}

// ---------------------------------------------------------------------------------------------------------------------

void PagedMedium::pageBreak(bool last) {
  if (pageOpen_) endPage(last);
  pageOpen_ = false;
  if (readsHeadings_ && !headings_.empty()) dropHeadings();
  y = 0;
}

void PagedMedium::end() {
  pageBreak(true);
  close();
}
