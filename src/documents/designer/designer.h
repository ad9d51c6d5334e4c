// The form designer: a window that shows the elements of a form, one pixel for a point, and lets the user arrange them.
//
// Elements are known by their place among the rows of the form; the first one lies on top. Everything happens in the record
// of the window, which is stored like any other. A change locks it first, and does nothing when that fails.
#pragma once

#include "core/rect.h"
#include "registers/DocVc.h"
#include "windows/window/contents.h"

#include <vector>

using DocElement = DocVc::Row;

// ---- view.cpp -------------------------------------------------------------------------------------------------------

Rect FormArea(Window window);                                   // below the code and the tools
Rect FormElementRect(Window window, const DocElement &element); // in the window, as it is scrolled
void PlaceFormElement(Window window, DocElement &element, const Rect &rect);

// The squares by which a selected element is resized: its corners, then the middles of its sides.
struct FormHandle {
  desk::Point at;
  bool left, top, right, bottom; // the edges that it moves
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
void FormResizeElement(Window window, const Rect &rect);           // all that are selected
void FormReplaceElement(Window window, const DocElement &changed); // the current one
void FormDeleteSelected(Window window);
void FormSendToBack(Window window);

// ---- properties.cpp -------------------------------------------------------------------------------------------------

// While one is open, the selection stays and elements keep their places among the rows: it would change another one. It
// comes forward, since it may lie behind the form.
bool ShowOpenProperties();
void FormEditElement(Window window);
void FormOpenSettings(Window window, int windowClass);
void FormApplyElement(Window properties);
void FormApplySettings(Window settings);

// ---- mouse.cpp ------------------------------------------------------------------------------------------------------

void ChooseFormTool(Window window, int kind); // of the element that the next click or drag places
bool FormPress(Window window, desk::Point at, MouseKeys keys);
void FormTrack(Window window, desk::Point at);
void FormRelease(Window window, desk::Point at);
void InvertDragOutlines(Window window); // of the drag that is under way; done twice they are gone
