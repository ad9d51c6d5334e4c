// Report windows: what the window room calls for them. A window is known by its number there.
//
// The head of the report stays at the top; below it the report scrolls by the pixel. What the window room does for them
// stands in needs.h.
#pragma once

#include "core/printing.h"
#include "core/rect.h"

Rect ReportArea(int window); // that scrolls, in the window
void ReportResized(int window);
void PaintReportHead(int window);
void PaintReport(int window);
void PaintReportStrip(int window, int top, int height); // of the area, which a scroll has uncovered
void ForgetReport(int window);                          // the window closes; a report that is being written ends

void FindInReport(int window); // the next text with FindText of the window's record, from the selected item on
// Selects the text at that place; a double-click also opens what it tells of. False: nothing is there.
bool ClickReport(int window, int x, int y, bool open);

// ---- documents, which go to a window by the same road -----------------------------------------------------------------

int OpenDocumentWindow(std::string_view title); // 0: no window is free
void AddDocumentPage(int window);               // below those before it
// An element of the page. It is drawn in a box of the window, whenever that is painted.
void AddToDocument(int window, const FormBox &box, std::function<void(const FormBox &box)> draw);
void ShowDocument(int window); // it is complete
