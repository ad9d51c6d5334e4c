// The form designer: a window that shows the elements of a form, one pixel for a point, and lets the user arrange them.
//
// An element is named by its index among the rows of the form. The element with index 0 lies on top of the others. All
// changes are made in the window's record, which is stored like any other. A change locks the record first, and does
// nothing if that fails.
#pragma once

#include "core/rect.h"
#include "registers/DocVc.h"
#include "windows/window/contents.h"

#include <vector>

using DocElement = DocVc::Row;

// ---- view.cpp -------------------------------------------------------------------------------------------------------

Rect FormArea(Window window);                                   // the area below the form's code and the buttons
Rect FormElementRect(Window window, const DocElement &element); // the element's place in the window, as scrolled now
void PlaceFormElement(Window window, DocElement &element, const Rect &rect);

// The squares by which a selected element is resized: its corners, then the middles of its sides.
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

std::vector<int> FormSelection(Window window); // in the order in which they were selected; the first is the current one
bool FormIsSelected(Window window, int element);
void FormDeselect(Window window);
void FormClickSelect(Window window, int element, bool extend);
void FormSelectInRect(Window window, const Rect &rect);

void FormAddElement(Window window, const Rect &rect, int kind);
void FormMoveSelected(Window window, int dx, int dy);
void FormResizeElement(Window window, const Rect &rect);           // gives this place and size to the selected elements
void FormReplaceElement(Window window, const DocElement &changed); // replaces the current element
void FormDeleteSelected(Window window);
void FormSendToBack(Window window);

// ---- properties.cpp -------------------------------------------------------------------------------------------------

// Whether a window with the properties of an element is open. If so, brings this window to the front. Functions that
// change the selection or the order of elements call this first, and do nothing if it returns true: the OK button of
// that window would change a wrong element.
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
