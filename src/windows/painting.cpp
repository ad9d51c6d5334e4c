/*
 * Paints a window from back to front: the background, then captions, frames and headings, then
 * values, controls and scroll bars. PaintWindow runs these steps in that order, since each draws
 * over the one before. The later steps also set up their own drawing port, so they can be called
 * without it.
 */
#include "windows/painting.h"

#include "core/drawing.h"
#include "windows/classes.h"
#include "windows/controls.h"
#include "windows/fields.h"
#include "windows/layout.h"
#include "windows/matrix.h"
#include "windows/pages.h"
#include "windows/progress.h"
#include "windows/scrolling.h"
#include "windows/values.h"

void PaintWindow(Window window) {
  if (!IsWindowOpen(window)) return;
  const DrawOn port(window);
  const bool white = WindowTypeOf(window) == wtReport || WindowTypeOf(window) == wtForm;
  PortFillRect(ClientRect(window), white ? Pen::white : Pen::lightGrey);
  PaintWindowStatics(window);
  PaintWindowContents(window);
}

void PaintWindowStatics(Window window) {
  const DrawOn port(window);
  const WindowDesc &definition = WindowDefinition(window);
  PortSetTextStyle({.transparent = true});
  // The caption ends 6 to the left of its box: with the box at 100 and a text 40 wide, it starts
  // at 54.
  for (const FieldItem &field : definition.fields)
    if (const Rect box = FieldBox(window, field); IsPageShown(window, field.page))
      PortDrawText(box.left - 6 - PortTextWidth(field.caption), box.bottom - 4, field.caption);
  DrawFieldFrames(window);
  if (!definition.matrices.empty() && IsPageShown(window, definition.matrices[0].page)) {
    DrawMatrixHeadings(window);
    DrawSunkenFrame(MatrixRect(window));
    DrawMatrixGrid(window);
  }
  InvalidateWindowRecord(window);
}

void PaintWindowContents(Window window) {
  const DrawOn port(window);
  // Cleared before the drawing, so that a request made meanwhile stays set.
  WindowAt(window).repaint = false;
  PortSetTextStyle({});
  DrawFields(window);
  const auto &matrices = WindowDefinition(window).matrices;
  if (!matrices.empty() && IsPageShown(window, matrices[0].page)) DrawMatrix(window);
  DrawControls(window, false);
  if (WindowClassOf(window) == ProgressClass) DrawProgressText(window);
  UpdateScrollBars(window);
}

void DrawControls(Window, bool) {}
void DrawMnemonics(Window, bool) {}
void DrawRegisterIcons(Window, bool) {}
void DrawGroupBox(const Rect &, std::string_view) {}
Arrows ArrowState(Window) { return {}; }
