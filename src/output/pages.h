// Media with pages, the printer and the line printer. A page begins with the header of the report as soon as something
// stands on it, and ends when a line has no room left.
//
// What a report writes between its header and its first rule are the headings of its columns. They stand on every page,
// and below them the name of what goes on there.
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
  std::vector<HeaderLine> header() const; // the first one with the number of the page
  int page() const { return page_; }

  // Opens a page, another one when this one has less room than that.
  void needRoom(int height = 0);

  int y = 0;
  int length = 0; // of a page, in the unit of y

private:
  struct HeadingLine {
    int height = 0;
    std::vector<std::pair<Place, std::string>> texts;
  };

  HeaderLine &headerLine(int line);
  void dropHeadings();
  void repeatHeadings();

  std::vector<HeaderLine> header_;
  std::vector<HeadingLine> headings_; // the last one is being written, as long as they are read
  bool readsHeadings_ = false, repeatsHeadings_ = false;
  bool hasRule_ = false; // the one below the headings, as long as nothing stands under it
  str255 goingOn_;
  int page_ = 0;
  bool pageOpen_ = false;
};
