// Print jobs: starting and ending them, their pages, and drawing documents and reports on the pages.
//
// Only one job can be open at a time. While none is open, the functions print nothing. Positions on paper are in
// points, 72 to the inch, from the top left of the printable area. The layout of report pages is in output/printer.cpp.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "desk/desktop.h"

// ---- the job -------------------------------------------------------------------------------------------------------

// Starts a job for a report. With `ask`, the user can change the page setup in a dialog. Returns false if he cancels
// it, or if there is no printer.
bool StartReportPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask);
// Starts a job for documents. These are 600 points wide, and are stretched to the width of the paper. If a job is open
// already, only returns true.
bool StartDocPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask);
// Call this before another document or report is printed in the open job. `withDocument` is false for a report.
void ContinuePrintJob(bool withDocument);
bool EndPrintJob();               // false: the printer or the disk refused the job, and nothing is printed
std::string_view WhyNotPrinted(); // the reason that the printer gave; empty: the disk was full
void CancelPrintJob();            // nothing of the job is printed
bool IsPrinting();
bool IsPrintingToFile();
// The page setup that the user chose in the dialog at the start of the job; nothing if there was no dialog.
std::optional<desk::PageSetup> PrinterChosen();

void PrintStartPage(); // selects the plain font
void PrintEndPage();

int PaperWidth();  // in dots
int PaperHeight(); // in points, 72 to the inch; only counts whole inches

// Convert points (1/72 inch) to dots of the printer. In a document, PointsToDeviceX also stretches the page: 600 points
// become the whole width of the paper.
int PointsToDeviceX(double points);
int PointsToDeviceY(double points);

// ---- report texts --------------------------------------------------------------------------------------------------

// Report texts use the company's font for paper, 9 points high, or 7 when small.
void SelectPrintFont(bool bold, bool small = false);
int PrintTextWidth(std::string_view text);
int PrintTextHeight();
// Prints the text just above `y`, which is in points: its top is at `y` - 10. But `x` is in printer dots.
void PrintTextAtLine(int y, int x, std::string_view text);
void PrintLine(desk::Point from, desk::Point to); // a thin black line; coordinates in printer dots

// ---- documents -----------------------------------------------------------------------------------------------------

// A box of a printed form, in points.
struct FormBox {
  m4val top, left, bottom, right;

  desk::Box pixels() const; // for the screen: a pixel for each point
  FormBox moved(int right, int down) const;
};

// Moves the form so that the point (x, y) is printed at the top left corner of the printable area. Everything above and
// to the left of it is not printed. Applies until the next job starts.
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
// With `clip`, a text is cut off at the edges of its box, and not printed at all if the box is lower than the font. Bar
// codes (core/barcodes.h) are never cut off.
void PrintDocText(std::string_view text, const FormBox &box, const DocFont &font, int alignment, bool clip);
// Whether a text fits into `width` points. While no print job is open, this is an estimate: each letter is half as wide
// as the font is high.
bool DocTextFits(std::string_view text, const DocFont &font, double width);
// How far down a document can be printed, in points. While no print job is open, returns the height for A4 paper.
double DocPageHeight();
// Draws the text in the current window, for the form designer and the preview. A centred or right-aligned text that is
// too long begins left of its box; with `beginsInside` it begins at the left edge of the box.
void PrintDocTextAligned(std::string_view text, const FormBox &box, const DocFont &font, int alignment,
                         bool beginsInside = false);
void PrintPicture(const desk::Box &box, const desk::Picture &picture); // the box is in printer dots
void PrintWatermark(int languageText);                                 // prints a large pale text across the page
