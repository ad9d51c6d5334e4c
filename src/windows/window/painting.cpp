/*
 * Draws a window from its definition, taking positions from the layout functions and visibility
 * from the page state. PaintWindow fills the background and then runs the statics and the
 * contents, each of which can also run alone. Texts, labels and frames of a page that is not shown
 * are skipped, and rows are drawn only if the page of the first matrix is visible. The contents
 * end by bringing the scroll bars up to date, so painting also refreshes their range and position.
 */
#include "windows/window/painting.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "windows/frame/commands.h"
#include "windows/frame/modules.h"
#include "windows/frame/progress.h"
#include "windows/frame/shell.h"
#include "windows/lists/lists.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/values.h"
#include "windows/window/contents.h"
#include "windows/window/controls.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"
#include "windows/window/scrolling.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

bool ShowsRows(Window window) {
  const auto &matrices = WindowDefinition(window).matrices;
  return !matrices.empty() && IsPageShown(window, matrices[0].page);
}

void DrawRule(int left, int y, int right) { PortFillRect(InitRect(left, y, right, y + 1), Pen::edge); }

// Draws a line below the tabs at the top of the window, and one between pages that are shown below each other.
void DrawPageLines(Window window) {
  constexpr int margin = 12;
  const int count = PageCount(window), right = ClientRect(window).right;
  if (count < 2) return;
  const auto &controls = WindowDefinition(window).controls;
  const bool hasTabs = !controls.empty() && controls[0].kind == ControlKind::pageTab;
  // Bottom edges are exclusive, so the lowest pixel row of the tabs or of page 0 is at bottom - 1.
  DrawRule(0, hasTabs ? ControlRect(window, 0).bottom - 1 : PageRect(window, 0).bottom - 1, right);
  // The chosen page comes first below page 0 and gets no line here. The pages that ShowPage has
  // placed after it get one.
  for (int page = 1; page < count; page++)
    if (IsPageShown(window, page) && page != WindowAt(window).page)
      DrawRule(margin, PageRect(window, page).top, right - margin);
}

// Texts that are aligned right are labels of a field; the others are headings, in bold.
void DrawTexts(Window window) {
  for (const TextItem &text : WindowDefinition(window).texts)
    if (IsPageShown(window, text.page)) {
      const desk::Point at = TextPoint(window, text);
      PortSetTextStyle({.bold = !text.right, .transparent = true});
      text.right ? PortDrawTextUpTo(at.x, at.y, text.text) : PortDrawText(at.x, at.y, text.text);
    }
}

void DrawLabels(Window window) {
  constexpr int gap = 6, drop = 4;
  PortSetTextStyle({.transparent = true});
  for (const FieldItem &field : WindowDefinition(window).fields)
    if (IsPageShown(window, field.page)) {
      const Rect box = FieldBox(window, field);
      PortDrawTextUpTo(box.left - gap, box.bottom - drop, field.caption);
    }
}

// Draws a thin frame with the caption in its upper line.
void DrawGroupBox(const Rect &box, std::string_view caption) {
  constexpr int indent = 8, gap = 4;
  PortFrameRect(box, 1, Pen::edge);
  if (caption.empty()) return;
  // The bold style must be set before the width is measured, or the gap in the frame would not fit
  // the caption.
  PortSetTextStyle({.bold = true, .transparent = true});
  const int left = box.left + indent, right = left + PortTextWidth(caption);
  // Interrupts the upper line behind the caption. If the box starts at 100 and the caption is 50
  // pixels wide, the text runs from 108 to 158 and the gap from 104 to 162.
  PortFillRect(InitRect(left - gap, box.top, right + gap, box.top + 1), Pen::lightGrey);
  PortDrawText(left, box.top + 4, caption);
  PortSetTextStyle({});
}

// Draws the icons of the window. If they stand for modules, the icon of the current module looks pressed.
void DrawIcons(Window window) {
  PortSetTextStyle({.transparent = true});
  for (const IconItem &icon : ShownIcons(window)) {
    // The argument alone is not enough: an icon with another command could have the same number as
    // the current module.
    const bool isCurrent = ToolCommands(icon.command) == ToolCommands::selectModule && icon.argument == CurrentModule();
    const desk::Point centre = IconCentre(window, icon);
    PortDrawIconCaption(isCurrent ? icon.pressedIcon : icon.icon, centre.x, centre.y, icon.caption);
  }
}

} // namespace

std::vector<IconItem> ShownIcons(Window window) {
  constexpr std::size_t fixed = 5;
  // Works on a copy, so that the definition keeps its own icons and captions.
  std::vector<IconItem> icons = WindowDefinition(window).icons;
  if (WindowClassOf(window) != ModuleClass || !IsSmallEdition() || icons.size() < fixed) return icons;
  const auto registers = RegisterMenu();
  // Drops the icons that have no register. With 12 icons and 3 registers, 8 icons stay, and those
  // with index 5 to 7 get the names of registers 0 to 2. If there are more registers than icons
  // for them, the last registers get no icon.
  icons.resize(std::min(icons.size(), fixed + registers.size()));
  for (std::size_t i = fixed; i < icons.size(); i++) icons[i].caption = registers[i - fixed].shortName;
  return icons;
}

// ---- both layers ---------------------------------------------------------------------------------------------------------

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
  DrawPageLines(window);
  DrawControls(window, true);
  DrawTexts(window);
  DrawLabels(window);
  for (const GroupFrame &frame : definition.frames)
    if (IsPageShown(window, frame.page)) DrawGroupBox(FrameRect(window, frame), frame.caption);
  DrawIcons(window);
  // The icons were drawn with a transparent text style. What follows starts from the default style
  // again.
  PortSetTextStyle({});
  DrawFieldFrames(window);
  if (ShowsRows(window)) {
    DrawMatrixHeadings(window);
    DrawSunkenFrame(MatrixRect(window));
    DrawMatrixGrid(window);
  }
  PaintListHeadings(window);
  TellContents(ContentsOf(window).paintStatics, window);
  // Frames and grid have just been drawn where the values stand, so the contents are due again. In
  // PaintWindow they follow at once.
  InvalidateWindowRecord(window);
}

void PaintWindowContents(Window window) {
  const DrawOn port(window);
  // Cleared before anything is drawn, so that the flag stays set if something sets it again during
  // the painting.
  WindowAt(window).repaint = false;
  PortSetTextStyle({});
  DrawFields(window);
  if (ShowsRows(window)) DrawMatrix(window);
  DrawControls(window, false);
  PaintListArea(window);
  TellContents(ContentsOf(window).paint, window);
  if (WindowClassOf(window) == ProgressClass) DrawProgressText(window);
  // Drawn after the fields and rows, so that they do not paint over it.
  DrawEditorFrame(window);
  UpdateScrollBars(window);
}

// ---- controls and the letters that choose them ----------------------------------------------------------------------

void DrawControls(Window window, bool captions) {
  // While the program starts, the About window is shown without its OK button.
  if (shell.starting && WindowClassOf(window) == AboutClass) return;
  const int count = static_cast<int>(WindowDefinition(window).controls.size());
  for (int item = 0; item < count; item++) DrawControl(window, item, {.caption = captions});
}

// The lines are added to the finished picture, under letters in controls and in list headings.
// Nothing here takes them off one by one, so hiding them needs a full repaint.
void DrawMnemonics(Window window, bool show) {
  if (!IsWindowOpen(window)) return;
  if (!show) return InvalidateWindow(window); // repaints the window without underlined letters
  const DrawOn port(window);
  const WindowDesc &definition = WindowDefinition(window);
  for (int item = 0; item < static_cast<int>(definition.controls.size()); item++) UnderlineMnemonic(window, item);
  for (int column = 0; column < static_cast<int>(definition.listColumns.size()); column++)
    UnderlineHeading(window, column);
}

// Goes by the type of the window, not by whether there is a next line: lists and reports have both
// arrows even at their ends. A new record has none, as it is not yet among the stored ones.
// Arrows::icon() gives 403 for both and 400 for none.
Arrows ArrowState(Window window) {
  switch (WindowTypeOf(window)) {
  case wtList:
  case wtPick:
  case wtReport: return {true, true};
  case wtRecord:
  case wtForm: {
    const bool stored = WindowRecordState(window) != RecordState::newRecord;
    return {stored, stored};
  }
  default: return {};
  }
}
