// Shows reports in windows: painting, scrolling, searching and clicks. `window` is the number of the window.
//
// The header of a report stays at the top of the window while the rest scrolls.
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
// Adds a text, line or picture to the last page. `draw` paints it, into the box that it gets, whenever the window is
// painted.
void AddToDocument(int window, const FormBox &box, std::function<void(const FormBox &box)> draw);
void ShowDocument(int window); // call it when the document is complete
