// Where the calls of writer.h go: to the medium of the run, or, while a client is served, to the client, which
// carries them out on its own medium.
#pragma once

#include "desk/desktop.h"
#include "output/value.h"

// Where something stands on the line, and what it is in a report window.
struct Place {
  int column = 0;
  int alignment = 0;      // 1: ends at the column
  int lastColumn = -1;    // breaks a long text into lines that end there, on paper; -1: does not
  bool struck = false;    // with a line through it
  int linkKind = 0;       // what a click opens (report.h), 0: nothing
  std::int32_t link = -1; // the record
};

class ReportCalls {
public:
  virtual ~ReportCalls() = default;

  // A report with `columns` has the column layout of its number; exports have none.
  virtual void start(std::string_view title, bool columns) = 0;
  virtual void end() = 0;

  virtual void clearHeader() = 0;
  virtual void headerLeft(int line, std::string_view text) = 0;
  virtual void headerRight(int line, std::string_view text) = 0;
  virtual void headerDone() = 0;

  virtual void beginLine(int height) = 0;
  virtual void lineFeed(int height) = 0;
  // A coded text is put into words where it is shown (definitions/codedtexts.h).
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

  // Printer settings belong to the machine that prints.
  virtual int platformCode() = 0;
  virtual void pageSetup(const desk::PageSetup &setup) = 0;
};

ReportCalls &LocalReport(); // on the medium of this program's run; a client carries out here what its server sends
ReportCalls &TheReport();   // the one in force

inline ReportCalls *clientReport = nullptr; // of the workstation that is being served (serving.h)
