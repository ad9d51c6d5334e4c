#include "windows/records/values.h"

#include "core/drawing.h"
#include "core/m4val.h"
#include "windows/records/editor.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int baseLine = 12; // pixels from the top of a box to the base line of its text

} // namespace

str255 ShownValue(const void *value, FieldType type, int length) {
  if (type == ftDec5) {
    m4val amount;
    std::memcpy(static_cast<void *>(&amount), value, sizeof amount);
    if (M4ValRound(amount, 2) == amount) type = ftAmount;
  }
  return Field2StrEx(value, type, length);
}

void DrawTextInBox(const Rect &box, std::string_view text, BoxStyle style) {
  constexpr int goesOnLeft = 398, goesOnRight = 399, arrowWidth = 6;
  PortFillRect(box, style.selected ? Pen::highlight : style.calculated ? Pen::lightGrey : Pen::white);
  if (text.empty()) return;
  const int width = PortTextWidth(text), left = box.left + textMargin, right = box.right - textMargin;
  const bool tooLong = width > right - left + 1;
  Rect room = box;
  if (tooLong) (style.right ? room.left : room.right) += style.right ? arrowWidth : -arrowWidth;
  const PortClip before = PortClipToRect(room);
  PortSetTextStyle({.transparent = true, .inverse = style.selected});
  if (style.right)
    PortDrawTextUpTo(right + 1, box.top + baseLine, text);
  else
    PortDrawText(left + 1, box.top + baseLine, text);
  PortSetTextStyle({});
  PortRestoreClip(before);
  if (tooLong)
    PortDrawIcon(style.right ? goesOnLeft : goesOnRight,
                 style.right ? box.left + arrowWidth / 2 : box.right - arrowWidth / 2, (box.top + box.bottom) / 2);
}

void DrawPlace(Window window, const InputPlace &place, bool selected) {
  if (HasEditor(window) && WindowFocusField(window) == place.ref.number) return;
  const void *value = IsList(window) ? nullptr : ValueAt(window, place.ref); // the search line of a list is drawn empty
  str255 text;
  if (value)
    text =
        place.type == ftComputed ? ComputedText(window, place.ref.number) : ShownValue(value, place.type, place.length);
  const bool calculated = !place.ref.isCell() && !IsList(window) && place.editable == Editable::never;
  DrawTextInBox(place.box, text, {place.right, selected, calculated});
}

void DrawFields(Window window) {
  const int count = static_cast<int>(WindowDefinition(window).fields.size());
  for (int number = 1; number <= count; number++)
    if (const auto place = InputPlaceAt(window, number); place && IsPageShown(window, place->page))
      DrawPlace(window, *place);
}

void DrawFieldFrames(Window window) {
  for (const FieldItem &field : WindowDefinition(window).fields)
    if (IsPageShown(window, field.page)) PortFrameRect(GrowRect(FieldBox(window, field), 1), 1, Pen::edge);
}
