// Media with pages: the printer and the line printer. A page is opened when the first text is written to it, and begins
// with the header of the report.
//
// The column headings are the lines between this header and the first horizontal line that the report draws. They are
// repeated on every page.
#pragma once

#include "output/medium.h"
#include "output/writer.h"

class PagedMedium : public ReportMedium {
public:
  void end() override;
  void clearHeader() override { header_ = {}; }
  void headerLeft(int line, std::string_view text) override;
  void headerRight(int line, std::string_view text) override;
  void headerDone() override;

  void beginLine(int height) final { openLine(height); }
  void text(const Place &place, std::string_view text) final;
  void lineFeed(int height) final;
  void rule(int lastColumn, int pen) final;
  void ruleBetween(int column, int lastColumn, int pen) final;
  void pageBreak(bool last) override;

protected:
  virtual void beginPage() = 0; // prints the header
  virtual void endPage(bool last) = 0;
  virtual void close() = 0;

  virtual void openLine(int height) = 0;
  virtual void putText(const Place &place, std::string_view text) = 0;
  virtual void endLine(int height) = 0;
  virtual void drawRule(int lastColumn, int pen) = 0;
  virtual void drawRuleBetween(int column, int lastColumn, int pen) = 0;

  struct HeaderLine {
    str255 left, right;
  };
  std::vector<HeaderLine> header() const; // the first line has the page number
  int page() const { return page_; }

  // Opens a page if none is open, and the next page if less than `height` is left on this one.
  void needRoom(int height = 0);

  // The place of the next line on the page, and the height of a page: in points or, for the line printer, in lines.
  int y = 0;
  int length = 0;

private:
  struct HeadingLine {
    int height = 0;
    std::vector<std::pair<Place, std::string>> texts;
  };

  HeaderLine &headerLine(int line);
  void dropHeadings();
  void repeatHeadings();

  std::vector<HeaderLine> header_;
  std::vector<HeadingLine> headings_; // while readsHeadings_ is true, the last line is not complete
  bool readsHeadings_ = false, repeatsHeadings_ = false;
  bool hasRule_ = false; // the rule below the headings is the last thing on the page
  // The name of the group of lines that is being printed, such as an account. A new page repeats it.
  str255 goingOn_;
  int page_ = 0;
  bool pageOpen_ = false;
};
