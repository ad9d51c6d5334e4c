// The interface behind the calls of writer.h. These calls write to the medium that the user chose, such as the printer
// or a window. If a server makes a report for a client, they are sent to the client, which writes to its own medium.
#pragma once

#include "desk/desktop.h"
#include "output/value.h"

// Where a text stands on its line, and what a click on it opens in a report window.
struct Place {
  int column = 0;
  int alignment = 0;      // 1: the text ends at the column
  int lastColumn = -1;    // on paper, a long text is wrapped at this column; -1: it is not
  bool struck = false;    // with a line through it
  int linkKind = 0;       // what a click opens (report.h), 0: nothing
  std::int32_t link = -1; // the record that a click opens
};

class ReportCalls {
public:
  virtual ~ReportCalls() = default;

  // `columns` is true for reports, which write their texts in columns (columns.h). It is false for exports, which write
  // one field after the other.
  virtual void start(std::string_view title, bool columns) = 0;
  virtual void end() = 0;

  virtual void clearHeader() = 0;
  virtual void headerLeft(int line, std::string_view text) = 0;
  virtual void headerRight(int line, std::string_view text) = 0;
  virtual void headerDone() = 0;

  virtual void beginLine(int height) = 0;
  virtual void lineFeed(int height) = 0;
  // Writes a text at `place`. If `coded` is true, the text can contain codes for dates, amounts and language texts. The
  // program that shows the report replaces them by texts in its user's language (definitions/codedtexts.h).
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

// Writes on this computer's printers and windows. A client also uses it for the reports that its server sends.
ReportCalls &LocalReport();
ReportCalls &TheReport(); // clientReport if that is set, else LocalReport()

inline ReportCalls *clientReport = nullptr; // on a server: set while it works for a client (serving.h)
