// The mouse in the designer. While the button is down, only outlines follow the mouse; the form changes when the button
// is released.
#include "core/drawing.h"
#include "documents/designer/designer.h"
#include "windows/records/fields.h"

#include <cstdlib>
#include <utility>

namespace {

constexpr int tremble = 3; // in pixels; the mouse may move this far during a click without moving the element

// State of the one drag in progress, shared by press, track, release and painting. While `to`
// equals `from`, there is no outline on the screen.
struct Drag {
  enum Kind { none, move, band, resize } kind = none;
  Window window = 0;
  desk::Point from, to;
  bool doubleClick = false;
  Rect resized; // the element's rectangle before it is resized
  FormHandle handle{};

  int dx() const { return to.x - from.x; }
  int dy() const { return to.y - from.y; }
  // Only the edges named by the handle follow the mouse. With edges 10 to 50 and a right handle, a
  // mouse at 80 gives 10 to 80; at 4, NormRect puts the crossed edges back in order.
  Rect rect() const {
    if (kind == band) return NormRect(from.x, from.y, to.x, to.y);
    return NormRect(handle.left ? to.x : resized.left, handle.top ? to.y : resized.top,
                    handle.right ? to.x : resized.right, handle.bottom ? to.y : resized.bottom);
  }
} drag;

struct Tool {
  Window window = 0;
  int kind = 0;
} tool;

Rect RectOfElement(Window window, int element) {
  return FormElementRect(window, ShownRows<DocElement>(window)[element]);
}

bool TakeHandle(Window window, desk::Point at) {
  for (const int selected : FormSelection(window))
    for (const FormHandle &handle : HandlesOf(RectOfElement(window, selected)))
      if (FormHitHandle(at, handle)) {
        drag.resized = RectOfElement(window, selected);
        drag.handle = handle;
        return true;
      }
  return false;
}

bool TakeElement(Window window, desk::Point at, bool extend) {
  // The first hit wins. FormPaint draws the list backwards, so a lower index lies on top and is
  // the one the user sees.
  for (int i = 0; i < std::ssize(ShownRows<DocElement>(window)); i++) {
    const Rect rect = RectOfElement(window, i);
    const bool thin = rect.width() == 0 || rect.height() == 0;
    if (!BoxOf(thin ? GrowRect(rect, 2) : rect).contains(at)) continue;
    FormClickSelect(window, i, extend);
    return true;
  }
  return false;
}

} // namespace

void ChooseFormTool(Window window, int kind) { tool = {window, kind}; }

bool FormPress(Window window, desk::Point at, MouseKeys keys) {
  if (!BoxOf(FormArea(window)).contains(at)) return false;
  if (ShowOpenProperties()) return false;
  CommitFieldEdit(window);
  if (tool.window != window) tool = {};
  // Starts as a band and stays one if a tool is chosen or nothing is hit. This must come before
  // TakeHandle, which stores its handle in `drag`.
  drag = {.kind = Drag::band, .window = window, .from = at, .to = at, .doubleClick = keys.doubleClick};
  if (tool.kind) return true;
  // A double click skips the handles, so that it reaches the element below them and can open its
  // properties on release.
  if (!keys.doubleClick && TakeHandle(window, at))
    drag.kind = Drag::resize;
  else if (TakeElement(window, at, keys.shift))
    drag.kind = Drag::move;
  else if (!keys.shift)
    FormDeselect(window);
  return true;
}

void FormTrack(Window window, desk::Point at) {
  // Inverting a second time at the same place erases, so the old outline must go before `drag.to`
  // changes.
  InvertDragOutlines(window);
  drag.to = at;
  InvertDragOutlines(window);
}

void FormRelease(Window window, desk::Point at) {
  InvertDragOutlines(window);
  drag.to = at;
  // Cleared before the form changes, so that a repaint caused by the change finds no drag and
  // draws no outline.
  const Drag done = std::exchange(drag, {});
  switch (done.kind) {
  case Drag::move:
    if (std::abs(done.dx()) + std::abs(done.dy()) > tremble) FormMoveSelected(window, done.dx(), done.dy());
    if (done.doubleClick) FormEditElement(window);
    return;
  case Drag::band:
    // A tool serves for one element: it is reset here, and the next band selects again.
    if (const int kind = std::exchange(tool, {}).kind) return FormAddElement(window, done.rect(), kind);
    return FormSelectInRect(window, done.rect());
  case Drag::resize:
    if (done.to != done.from) FormResizeElement(window, done.rect());
    return;
  case Drag::none: return;
  }
}

void InvertDragOutlines(Window window) {
  if (drag.window != window || drag.to == drag.from) return;
  const DrawOn port(window);
  const PortClip before = PortClipToRect(FormArea(window));
  const auto outline = [&](const Rect &rect, int dx, int dy) {
    // The edges of an element are inclusive, hence the 1 added: a vertical line at 40 gets an
    // outline from 40 to 41.
    DrawFocusRectInWindow(window, InitRect(rect.left + dx, rect.top + dy, rect.right + dx + 1, rect.bottom + dy + 1));
  };
  if (drag.kind == Drag::move)
    for (const int selected : FormSelection(window)) outline(RectOfElement(window, selected), drag.dx(), drag.dy());
  else
    outline(drag.rect(), 0, 0);
  PortRestoreClip(before);
}
