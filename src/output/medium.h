// What reports are written to in this program. LocalReport (local.cpp) chooses the medium of the run, has put values and
// texts into words, and calls nothing after the run has been broken off but `end`.
#pragma once

#include "output/calls.h"
#include "output/columns.h"

#include <memory>

class ReportMedium {
public:
  virtual ~ReportMedium() = default;

  virtual bool start(std::string_view /*title*/) { return true; } // false: it cannot be written to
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

// What a medium number stands for; null when nothing is written to it.
struct MediumKind {
  int number;
  bool forPeople; // and for no program: thousands are grouped, and an empty report says so
  bool showsProgress;
  std::unique_ptr<ReportMedium> (*make)();
};
const MediumKind *FindMedium(int number);

// How the user wants to print this run.
extern desk::PageSetup pageSetupOfRun;
// Ends the print job. One that was broken off is not printed.
void FinishPrinting();
// Of one report or document. In a batch (documents.h) they share the user's choice of printer, and a file stays open for
// the next one.
bool StartPrinting(std::string_view title, bool ask, bool isDocument);
void EndPrinting();

std::unique_ptr<ReportMedium> NewPrinterMedium(), NewWindowMedium(), NewLinePrinterMedium();

// ---- texts without a page (textmedia.cpp) ---------------------------------------------------------------------------

const std::string &TextInMemory(); // of the last run to memory, and of those that added to it
std::string TakeReplyText();       // what was written for the text command that is being answered

std::unique_ptr<ReportMedium> NewTextFileMedium(), NewMemoryMedium(), NewAddingMemoryMedium(), NewReplyMedium();
