// The interface behind the calls of writer.h. They write to the medium that the user chose, such as the printer or a
// window. While a server works for a client they go to the client, which carries them out on its own medium.
#pragma once

#include "desk/desktop.h"
#include "output/value.h"

// Where a text stands on its line, and what a click on it opens in a report window.
struct Place {
  int column = 0;
  int alignment = 0;      // 1: ends at the column
  int lastColumn = -1;    // on paper, wraps a long text at this column; -1: does not
  bool struck = false;    // with a line through it
  int linkKind = 0;       // what a click opens (report.h), 0: nothing
  std::int32_t link = -1; // the record that a click opens
};

class ReportCalls {
public:
  virtual ~ReportCalls() = default;

  // With `columns`, column numbers 2 to 9 are the places that the report's row in `reports` defines (columns.h).
  // Exports have no such places.
  virtual void start(std::string_view title, bool columns) = 0;
  virtual void end() = 0;

  virtual void clearHeader() = 0;
  virtual void headerLeft(int line, std::string_view text) = 0;
  virtual void headerRight(int line, std::string_view text) = 0;
  virtual void headerDone() = 0;

  virtual void beginLine(int height) = 0;
  virtual void lineFeed(int height) = 0;
  // Writes a text at `place`. A coded text contains unformatted values and numbers of language texts. The program that
  // shows the text puts them into words (definitions/codedtexts.h).
  virtual void text(const Place &place, std::string_view text, bool coded) = 0;
  virtual void languageText(const Place &place, int number) = 0;
  virtual void value(const Place &place, const FieldValue &value, bool coded) = 0;
  virtual void rule(int lastColumn, int pen) = 0;
  virtual void ruleBetween(int column, int lastColumn, int pen) = 0;
  virtual void pageBreak(bool last) = 0;

  virtual void fileText(std::string_view text) = 0;
  virtual void endFileLine() = 0;
  virtual void nextFile(int number) = 0;
  virtual void statusText(std::string_view text, int line) = 0;

  // platformCode: the kind of machine that prints. pageSetup: the printer settings, which only that kind of machine
  // understands.
  virtual int platformCode() = 0;
  virtual void pageSetup(const desk::PageSetup &setup) = 0;
};

ReportCalls &LocalReport(); // writes to this program's own media; a client uses it for what its server sends
ReportCalls &TheReport();   // clientReport if that is set, else LocalReport()

inline ReportCalls *clientReport = nullptr; // set while a client is served (serving.h)
