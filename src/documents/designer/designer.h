// The form designer: a window in which the user arranges the elements of a form. One pixel is one point on paper.
//
// The elements are the rows of the form's record, and are identified by their index. Element 0 lies on top of the
// others. Every function that changes an element first locks the record, and does nothing if that fails.
#pragma once

#include "core/rect.h"
#include "registers/DocVc.h"
#include "windows/window/contents.h"

#include <vector>

using DocElement = DocVc::Row;

// ---- view.cpp -------------------------------------------------------------------------------------------------------

Rect FormArea(Window window);                                   // the part of the window that shows the page
Rect FormElementRect(Window window, const DocElement &element); // where the element is in the window
void PlaceFormElement(Window window, DocElement &element, const Rect &rect);

// The small squares with which the user resizes a selected element: four at its corners, four in the middle of its
// sides.
struct FormHandle {
  desk::Point at;
  bool left, top, right, bottom; // the edges that this handle moves
};
std::vector<FormHandle> HandlesOf(const Rect &rect);
bool FormHitHandle(desk::Point point, const FormHandle &handle);

void FormResized(Window window);
void FormPaintHead(Window window);
void FormPaint(Window window);

// ---- elements.cpp ---------------------------------------------------------------------------------------------------

// The selected elements, in the order in which the user selected them. The first one is the current element.
std::vector<int> FormSelection(Window window);
bool FormIsSelected(Window window, int element);
void FormDeselect(Window window);
void FormClickSelect(Window window, int element, bool extend);
void FormSelectInRect(Window window, const Rect &rect);

void FormAddElement(Window window, const Rect &rect, int kind);
void FormMoveSelected(Window window, int dx, int dy);
void FormResizeElement(Window window, const Rect &rect);           // gives the selected elements this position and size
void FormReplaceElement(Window window, const DocElement &changed); // replaces the current element
void FormDeleteSelected(Window window);
void FormSendToBack(Window window);

// ---- properties.cpp -------------------------------------------------------------------------------------------------

// Returns true if a window with an element's properties is open, and brings it to the front.
bool ShowOpenProperties();
void FormEditElement(Window window);
void FormOpenSettings(Window window, int windowClass);
void FormApplyElement(Window properties);
void FormApplySettings(Window settings);

// ---- mouse.cpp ------------------------------------------------------------------------------------------------------

void ChooseFormTool(Window window, int kind); // the next click or drag adds an element of this kind
bool FormPress(Window window, desk::Point at, MouseKeys keys);
void FormTrack(Window window, desk::Point at);
void FormRelease(Window window, desk::Point at);
void InvertDragOutlines(Window window); // draws the outlines of the current drag; a second call removes them
