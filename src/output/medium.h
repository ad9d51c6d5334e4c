// The media to which this program writes reports: printer, window, line printer, text file. local.cpp makes a new
// object for each report or export, and calls it with formatted texts. After a report was broken off (userBreak), only
// `end` is called.
#pragma once

#include "output/calls.h"
#include "output/columns.h"

#include <memory>

class ReportMedium {
public:
  virtual ~ReportMedium() = default;

  virtual bool start(std::string_view /*title*/) { return true; } // false: the medium cannot be written to
  virtual void end() {}
  virtual void setColumns(const RcVc & /*spec*/) {}

  virtual void clearHeader() {}
  virtual void headerLeft(int /*line*/, std::string_view /*text*/) {}
  virtual void headerRight(int /*line*/, std::string_view /*text*/) {}
  virtual void headerDone() {}

  virtual void beginLine(int /*height*/) {}
  virtual void text(const Place & /*place*/, std::string_view /*text*/) {}
  virtual void lineFeed(int /*height*/) {}
  virtual void rule(int /*lastColumn*/, int /*pen*/) {}
  virtual void ruleBetween(int /*column*/, int /*lastColumn*/, int /*pen*/) {}
  virtual void pageBreak(bool /*last*/) {}

  // Text files only.
  virtual void fileText(std::string_view /*text*/) {}
  virtual void endFileLine() {}
  virtual void nextFile(int /*number*/) {}
};

// A row in the table of media. FindMedium returns null when no row has this number.
struct MediumKind {
  int number;
  bool forPeople; // people read it: thousands are grouped, and an empty report says so
  bool showsProgress;
  std::unique_ptr<ReportMedium> (*make)();
};
const MediumKind *FindMedium(int number);

// The printer settings that the user has chosen for the current report or document.
extern desk::PageSetup pageSetupOfRun;
// Ends the print job. When userBreak is set, nothing of the job is printed.
void FinishPrinting();
// Begin and end the print job of one report or document. In a batch (documents.h) the user chooses the printer only
// once, and a print job that goes to a file stays open for the next document.
bool StartPrinting(std::string_view title, bool ask, bool isDocument);
void EndPrinting();

std::unique_ptr<ReportMedium> NewPrinterMedium(), NewWindowMedium(), NewLinePrinterMedium();

// ---- texts without a page (textmedia.cpp) ---------------------------------------------------------------------------

const std::string &TextInMemory(); // the last report that was written to memory, for the clipboard
std::string TakeReplyText();       // the reply to a command that another program has sent as text

std::unique_ptr<ReportMedium> NewTextFileMedium(), NewMemoryMedium(), NewAddingMemoryMedium(), NewReplyMedium();
