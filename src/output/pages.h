// Media with pages, the printer and the line printer. A page begins with the header of the report as soon as something
// stands on it, and ends when a line has no room left.
#pragma once

#include "output/medium.h"
#include "output/writer.h"

class PagedMedium : public ReportMedium {
public:
  void end() override;
  void clearHeader() override { header_ = {}; }
  void headerLeft(int line, std::string_view text) override;
  void headerRight(int line, std::string_view text) override;

  void pageBreak(bool last) override;

protected:
  virtual void beginPage() = 0; // prints the header
  virtual void endPage(bool last) = 0;
  virtual void close() = 0;

  struct HeaderLine {
    str255 left, right;
  };
  std::vector<HeaderLine> header() const; // the first one with the number of the page
  int page() const { return page_; }

  // Opens a page, another one when this one has less room than that.
  void needRoom(int height = 0);

  int y = 0;
  int length = 0; // of a page, in the unit of y

private:
  HeaderLine &headerLine(int line);

  std::vector<HeaderLine> header_;
  int page_ = 0;
  bool pageOpen_ = false;
};
