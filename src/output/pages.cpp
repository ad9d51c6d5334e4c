#include "output/pages.h"

#include "core/userbreak.h"
#include "definitions/language.h"
#include "texts/ReportPages.h"

PagedMedium::HeaderLine &PagedMedium::headerLine(int line) {
  if (line >= static_cast<int>(header_.size())) header_.resize(line + 1);
  return header_[line];
}
void PagedMedium::headerLeft(int line, std::string_view text) { headerLine(line).left = text; }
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
}

void PagedMedium::pageBreak(bool last) {
  if (pageOpen_) endPage(last);
  pageOpen_ = false;
  y = 0;
}

void PagedMedium::end() {
  pageBreak(true);
  close();
}
