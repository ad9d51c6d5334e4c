// Where the elements of a form lie in the designer's window, and how they look there.
#include "core/barcodes.h"
#include "core/drawing.h"
#include "definitions/valuelists.h"
#include "documents/designer/designer.h"
#include "documents/forms/drawing.h"
#include "output/documents.h"
#include "values/Medium.h"
#include "windows/window/layout.h"
#include "windows/window/scrolling.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

constexpr int headHeight = 32, scrollBarWidth = 17;
constexpr int formHeight = 910; // in points; the user can scroll down to here, below the end of any usual page
constexpr int scrollBar = 0;    // index of the scroll bar among the controls of the window
constexpr int fieldNames = 102; // value list with the names of the fields

// Size of the white page in the designer's window, in points: about A4.
constexpr int pageWidth = 600, pageHeight = 818;

// Window position of the form's top edge, which moves up as the user scrolls: scrolled by 100, it
// is 32 - 100 = -68.
int FormTop(Window window) { return headHeight - ControlAt(window, scrollBar).first; }

// Limits a position: a typed or imported position may be far outside the page.
int Pixels(const m4val &points) { return std::clamp(M4ValToInt(points), -10000, 10000); }

// The right and bottom edges are exclusive, so this is 5 by 5 pixels with the handle's point in
// the middle: at 10 it covers 8 to 12.
Rect SquareOf(const FormHandle &handle) {
  return InitRect(handle.at.x - 2, handle.at.y - 2, handle.at.x + 3, handle.at.y + 3);
}

// A width outside 1 to 10 becomes 1, not the nearest limit: 12 gives 1. Widths are whole here,
// while PenWidthOf keeps two decimals for printing.
int PenWidth(const DocElement &element) {
  const int width = TextToInt(element.Style);
  return width < 1 || width > 10 ? 1 : width;
}

// Lives for one call of FormPaint and loads each style once in that time, however many elements
// use it.
class Painter {
public:
  explicit Painter(Window window) : window_(window), area_(FormArea(window)) {}

  void paint(const DocElement &element) {
    const Rect rect = FormElementRect(window_, element);
    if (!RectsIntersect(GrowRect(rect, 3), area_)) return;
    const FormBox box{rect.top, rect.left, rect.bottom, rect.right};
    switch (element.Kind) {
    case FormElement::text: return text(element.Text, element, box);
    case FormElement::line: return line(rect, PenWidth(element));
    case FormElement::frame: return FormDrawFrame(box, PenWidth(element));
    case FormElement::field: return field(element, rect, box);
    case FormElement::picture:
      if (!element.Style.empty()) FormDrawPicture(element.Style, box, element.Align);
    }
  }

private:
  static void line(const Rect &rect, int width) {
    // Spreads the thickness around the line, with more of it to the right and below: width 4 gives
    // 1 before and 3 after, so a vertical line at 50 fills 49 to 52.
    const int before = (width - 1) / 2, after = width - before;
    PortFillRect(InitRect(rect.left - before, rect.top - before, rect.right + after, rect.bottom + after), Pen::black);
  }

  // Draws the name of a field in place of its value, cut off at the field's right edge.
  void field(const DocElement &element, const Rect &rect, const FormBox &box) {
    PortFrameRect(InitRect(rect.left, rect.top, rect.right + 1, rect.bottom + 1), 1, Pen::edge);
    // Limited to `area_` at the top and right, so that a long name cannot run over the head or the
    // scroll bar.
    const PortClip before = PortClipToRect(
        InitRect(rect.left, std::max(rect.top, area_.top), std::min(rect.right, area_.right), rect.bottom + 4));
    text(element.FieldCode ? ValueListText(fieldNames, element.FieldCode).text : str255(element.Text), element, box,
         true);
    PortRestoreClip(before);
  }

  void text(std::string_view text, const DocElement &element, const FormBox &box, bool beginsInside = false) {
    const auto [known, isNew] = styles_.try_emplace(element.Style.str());
    if (isNew) known->second = LoadDocStyle(element.Style);
    const StyleVc &style = known->second;
    const DocFont font{.face = style.Font2, .size = style.FontSize2};
    // A bar code face is replaced here, so that the element shows readable text instead of bars.
    PrintDocTextAligned(text, box, IsBarCodeFace(font.face) ? DocFont{.size = 9} : font, element.Align, beginsInside);
  }

  Window window_;
  Rect area_;
  std::map<std::string, StyleVc> styles_;
};

// Draws the page in white, and the rest of the window in grey.
void PaintPage(Window window) {
  const int bottom = FormTop(window) + pageHeight;
  PortFillRect(FormArea(window), Pen::lightGrey);
  // Covers part of the grey, so it must come second. It starts at headHeight because FormTop lies
  // higher after scrolling.
  PortFillRect(InitRect(0, headHeight, pageWidth, bottom), Pen::white);
  PortFillRect(InitRect(pageWidth, headHeight, pageWidth + 1, bottom + 1), Pen::grey);
  PortFillRect(InitRect(0, bottom, pageWidth + 1, bottom + 1), Pen::grey);
}

} // namespace

Rect FormArea(Window window) {
  const Rect client = ClientRect(window);
  return InitRect(0, headHeight, client.right - scrollBarWidth, client.bottom);
}

// The stored corners may be in any order; NormRect sorts them. The result holds only until the
// next scroll.
Rect FormElementRect(Window window, const DocElement &element) {
  const int top = FormTop(window);
  return NormRect(Pixels(element.Left), top + Pixels(element.Top), Pixels(element.Right), top + Pixels(element.Bottom));
}

// The reverse of FormElementRect: it takes the scroll offset out again, so `rect` must belong to
// the current scroll position. Scrolled by 50, FormTop is -18, and a top of 82 is stored as 100.
void PlaceFormElement(Window window, DocElement &element, const Rect &rect) {
  element.Left = rect.left;
  element.Top = rect.top - FormTop(window);
  element.Right = rect.right;
  element.Bottom = rect.bottom - FormTop(window);
}

std::vector<FormHandle> HandlesOf(const Rect &rect) {
  const auto [top, left, bottom, right] = rect;
  const int x = (left + right) / 2, y = (top + bottom) / 2;
  // Corners come first because TakeHandle takes the first hit: on a small element, where the
  // squares overlap, a corner wins and both directions can be resized.
  return {
      {.at = {left, top}, .left = true, .top = true},
      {.at = {right, top}, .top = true, .right = true},
      {.at = {right, bottom}, .right = true, .bottom = true},
      {.at = {left, bottom}, .left = true, .bottom = true},
      {.at = {x, top}, .top = true},
      {.at = {right, y}, .right = true},
      {.at = {x, bottom}, .bottom = true},
      {.at = {left, y}, .left = true},
  };
}

bool FormHitHandle(desk::Point point, const FormHandle &handle) { return BoxOf(SquareOf(handle)).contains(point); }

void FormResized(Window window) {
  ControlState &bar = ControlAt(window, scrollBar);
  bar.count = formHeight;
  bar.visible = FormArea(window).height();
  // Runs after the new range is set, so that the old position is applied to it.
  ScrollTo(window, scrollBar, bar.first);
}

void FormPaintHead(Window window) {
  PortFillRect(InitRect(0, headHeight - 1, ClientRect(window).right, headHeight), Pen::edge);
}

void FormPaint(Window window) {
  const PortClip before = PortClipToRect(FormArea(window));
  PaintPage(window);
  const auto elements = ShownRows<DocElement>(window);
  PortSetTextStyle({.transparent = true});
  Painter painter(window);
  // Backwards, so that the first element ends on top, the same one that TakeElement finds first.
  std::for_each(elements.rbegin(), elements.rend(), [&](const DocElement &element) { painter.paint(element); });
  for (const int selected : FormSelection(window))
    for (const FormHandle &handle : HandlesOf(FormElementRect(window, elements[selected])))
      PortFillRect(SquareOf(handle), Pen::highlight);
  PortRestoreClip(before);
  PortSetTextStyle({});
  // The page was just painted over any drag outline, so it is drawn again. Otherwise the next
  // FormTrack, inverting to erase it, would leave one behind.
  InvertDragOutlines(window);
}
