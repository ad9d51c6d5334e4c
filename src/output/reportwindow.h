// Report windows: the functions that windows/ calls. `window` is the number by which the program knows a window.
//
// The header of the report stays at the top; below it, the report scrolls by the pixel. The functions of windows/ that
// report windows need are declared in needs.h.
#pragma once

#include "core/printing.h"
#include "core/rect.h"

Rect ReportArea(int window); // the part of the window that scrolls
void ReportResized(int window);
void PaintReportHead(int window);
void PaintReport(int window);
void PaintReportStrip(int window, int top, int height); // a part of the area that has become visible by scrolling
void ForgetReport(int window);                          // call it when the window closes

void FindInReport(int window); // selects the next text that contains FindText, which the user has typed
// Selects the text at this point. With `open` (double-click) it also opens what the text links to. Returns false when
// there is no text.
bool ClickReport(int window, int x, int y, bool open);

// ---- documents in a report window -----------------------------------------------------------------------------------

int OpenDocumentWindow(std::string_view title); // 0: no window is free
void AddDocumentPage(int window);               // adds a page below the others
// Adds a text, line or picture to the last page. Whenever the window is painted, `draw` is called with its position.
void AddToDocument(int window, const FormBox &box, std::function<void(const FormBox &box)> draw);
void ShowDocument(int window); // call it when the document is complete
