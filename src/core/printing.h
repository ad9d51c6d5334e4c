// Paper: the open print job, its pages, and what documents and reports put on them.
//
// One job is open at a time; without one everything here does nothing. Places on paper are given in points, 72 to the
// inch, from the top left of the printable area. How the pages of a report look is the business of output/printer.cpp.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "desk/desktop.h"

// ---- the job -------------------------------------------------------------------------------------------------------

// The setup is the one that the user has stored for this report or document; with ask he may change it for this time.
// False: he gave up, or there is no printer, which counts as Esc for the whole run.
bool StartReportPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask);
// Documents are 600 points wide on any paper. Starting a job that is open changes nothing.
bool StartDocPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask);
void ContinuePrintJob(bool withDocument); // the one that is open, with a further document or report
bool EndPrintJob();                       // false: it could not be written, and nothing of it is printed
std::string_view WhyNotPrinted();         // what the printer had against it; empty: the disk was full
void CancelPrintJob();                    // nothing of it is printed
bool IsPrinting();
bool IsPrintingToFile();
std::optional<desk::PageSetup> PrinterChosen(); // for the open job, if the user was asked

void PrintStartPage(); // with the plain font
void PrintEndPage();

int PaperWidth();  // in dots
int PaperHeight(); // in points: whole inches only

// Cut to whole dots.
int PointsToDeviceX(double points); // of a document: stretched to the width of the paper
int PointsToDeviceY(double points);

// ---- report texts --------------------------------------------------------------------------------------------------

// In the company's face for paper, 10 points high. The x is in dots.
void SelectPrintFont(bool bold, bool small = false);
int PrintTextWidth(std::string_view text);
int PrintTextHeight();
void PrintTextAtLine(int y, int x, std::string_view text); // from 10 points above the y
void PrintLine(desk::Point from, desk::Point to);          // thin and black, in dots

// ---- documents -----------------------------------------------------------------------------------------------------

// A box of a form.
struct FormBox {
  m4val top, left, bottom, right;

  desk::Box pixels() const; // cut to whole ones, for the screen
  FormBox moved(int right, int down) const;
};

// Moves everything that follows up and to the left, until the next job.
void SetDocumentOrigin(int x, int y);
desk::Point DocumentOrigin();
desk::Box PrintedBox(const FormBox &box); // in dots, from the origin

enum FontStyle { plainStyle, boldStyle, italicStyle, boldItalicStyle };
struct DocFont {
  std::string_view face;
  int size = 12; // points
  int style = plainStyle;
};
enum Alignment { alignRight = -1, alignLeft = 0, alignCentre = 1 };

void PrintFrameRect(const FormBox &box, const m4val &width);
void PrintFormLine(const FormBox &box, const m4val &width); // from its top left to its bottom right
// A clipped text is left out when its box is lower than the font. The faces of barcodes.h draw bars, never clipped.
void PrintDocText(std::string_view text, const FormBox &box, const DocFont &font, int alignment, bool clip);
// Whether a text fits into so many points. Where there is no paper to measure on, letters count as half as wide as high.
bool DocTextFits(std::string_view text, const DocFont &font, double width);
// How far down a document can be printed, in points. That of an A4 where there is no paper.
double DocPageHeight();
// The same place in a window, for the form designer and the preview. `beginsInside`: of what is too long, its beginning
// is seen.
void PrintDocTextAligned(std::string_view text, const FormBox &box, const DocFont &font, int alignment,
                         bool beginsInside = false);
void PrintPicture(const desk::Box &box, const desk::Picture &picture); // in dots
void PrintWatermark(int languageText);                                 // pale, across the page
