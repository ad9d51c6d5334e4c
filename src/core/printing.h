// Print jobs: starting and ending them, their pages, and drawing documents and reports on these.
//
// One job is open at a time; without an open job nothing here prints. Positions on paper are given in points, 72 to the
// inch, from the top left of the printable area. The layout of report pages is in output/printer.cpp.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "desk/desktop.h"

// ---- the job -------------------------------------------------------------------------------------------------------

// `setup` is what the user has stored for this report or document; with `ask` he may change it for this job. False: he
// cancelled the dialog, or there is no printer. The caller then has to stop, as if the user had pressed Esc.
bool StartReportPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask);
// Documents are laid out 600 points wide and stretched to the paper. Does nothing when a job is open already.
bool StartDocPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask);
void ContinuePrintJob(bool withDocument); // prints a further document or report in the open job
bool EndPrintJob();                       // false: the job could not be written; nothing is printed
std::string_view WhyNotPrinted();         // the reason that the printer gave; empty: the disk was full
void CancelPrintJob();                    // nothing of the job is printed
bool IsPrinting();
bool IsPrintingToFile();
std::optional<desk::PageSetup> PrinterChosen(); // what the user chose at the start of the open job, if he was asked

void PrintStartPage(); // selects the plain font
void PrintEndPage();

int PaperWidth();  // in dots
int PaperHeight(); // in points, rounded down to whole inches

// Convert points to printer dots, cut off to whole dots.
int PointsToDeviceX(double points); // documents are stretched to the width of the paper
int PointsToDeviceY(double points);

// ---- report texts --------------------------------------------------------------------------------------------------

// Report texts use the company's font for paper, 9 points high, or 7 when small.
void SelectPrintFont(bool bold, bool small = false);
int PrintTextWidth(std::string_view text);
int PrintTextHeight();
void PrintTextAtLine(int y, int x, std::string_view text); // y in points, x in dots; its top is 10 points above y
void PrintLine(desk::Point from, desk::Point to);          // a thin black line; coordinates in dots

// ---- documents -----------------------------------------------------------------------------------------------------

// A box of a printed form, in points.
struct FormBox {
  m4val top, left, bottom, right;

  desk::Box pixels() const; // for the screen: a pixel for each point
  FormBox moved(int right, int down) const;
};

// The point of the form that is printed at the top left corner of the printable area. Applies until the next job
// starts.
void SetDocumentOrigin(int x, int y);
desk::Point DocumentOrigin();
desk::Box PrintedBox(const FormBox &box); // where the box is printed, in dots

enum FontStyle { plainStyle, boldStyle, italicStyle, boldItalicStyle };
struct DocFont {
  std::string_view face;
  int size = 12; // points
  int style = plainStyle;
};
enum Alignment { alignRight = -1, alignLeft = 0, alignCentre = 1 };

void PrintFrameRect(const FormBox &box, const m4val &width);
void PrintFormLine(const FormBox &box, const m4val &width); // from the top left to the bottom right of the box
// With `clip` a text is cut off at the edges of its box, and not printed at all when the box is lower than the font.
// Texts in the bar-code fonts (barcodes.h) are drawn as bars, and never cut off.
void PrintDocText(std::string_view text, const FormBox &box, const DocFont &font, int alignment, bool clip);
// Whether a text fits into `width` points. Without a print job, letters count as half as wide as the font is high.
bool DocTextFits(std::string_view text, const DocFont &font, double width);
// How far down a document can be printed, in points. Without a print job: the height for A4 paper.
double DocPageHeight();
// Draws the text in the current window instead of on paper, for the form designer and the preview. A text that is too
// long for its box may begin left of the box; with `beginsInside` it begins in the box.
void PrintDocTextAligned(std::string_view text, const FormBox &box, const DocFont &font, int alignment,
                         bool beginsInside = false);
void PrintPicture(const desk::Box &box, const desk::Picture &picture); // the box is in dots
void PrintWatermark(int languageText);                                 // prints a large pale text across the page
