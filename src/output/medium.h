// The media that this program writes reports to: printer, window, line printer, text file. LocalReport (local.cpp)
// chooses one for each run. It passes only plain texts to the medium, and after a break only calls `end`.
#pragma once

#include "output/calls.h"
#include "output/columns.h"

#include <memory>

class ReportMedium {
public:
  virtual ~ReportMedium() = default;

  virtual bool start(std::string_view /*title*/) { return true; } // false: the medium cannot be written to
  virtual void end() {}
  virtual void setColumns(const RcVc & /*spec*/) {} // takes the column layout of the report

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

// A row in the table of media. FindMedium returns null for a number that has no medium.
struct MediumKind {
  int number;
  bool forPeople; // people read it: groups thousands, and an empty report says so
  bool showsProgress;
  std::unique_ptr<ReportMedium> (*make)();
};
const MediumKind *FindMedium(int number);

// The printer settings that the user has chosen for the current run.
extern desk::PageSetup pageSetupOfRun;
// Ends the print job. One that was broken off is not printed.
void FinishPrinting();
// Begin and end the print job of one report or document. In a batch (documents.h) all of them share the user's choice
// of printer, and a file stays open for the next document.
bool StartPrinting(std::string_view title, bool ask, bool isDocument);
void EndPrinting();

std::unique_ptr<ReportMedium> NewPrinterMedium(), NewWindowMedium(), NewLinePrinterMedium();

// ---- texts without a page (textmedia.cpp) ---------------------------------------------------------------------------

const std::string &TextInMemory(); // written by the last run to memory, and by those that added to it
std::string TakeReplyText();       // what was written in reply to the current text command

std::unique_ptr<ReportMedium> NewTextFileMedium(), NewMemoryMedium(), NewAddingMemoryMedium(), NewReplyMedium();
