// Report windows: the functions that windows/ calls. `window` is the program's number of a window.
//
// The header of the report stays at the top; below it the report scrolls by the pixel. Functions of windows/ that
// report windows call are declared in needs.h.
#pragma once

#include "core/printing.h"
#include "core/rect.h"

Rect ReportArea(int window); // the part of the window that scrolls
void ReportResized(int window);
void PaintReportHead(int window);
void PaintReport(int window);
void PaintReportStrip(int window, int top, int height); // a part of the area that has become visible by scrolling
void ForgetReport(int window);                          // call it when the window closes

void FindInReport(int window); // selects the next text that contains FindText of the window's record
// Selects the text at this point. With `open` (double-click) it also opens what the text links to. Returns false when
// there is no text.
bool ClickReport(int window, int x, int y, bool open);

// ---- documents in a report window -----------------------------------------------------------------------------------

int OpenDocumentWindow(std::string_view title); // 0: no window is free
void AddDocumentPage(int window);               // adds a page below the others
// Adds an element to the page. `draw` gets its box in the window, whenever the window is painted.
void AddToDocument(int window, const FormBox &box, std::function<void(const FormBox &box)> draw);
void ShowDocument(int window); // call it when the document is complete
