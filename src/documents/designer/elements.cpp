// Which elements of a form are selected, and what the user can do to them.
#include "database/engine/engine.h"
#include "database/records/needs.h"
#include "documents/designer/designer.h"
#include "documents/forms/drawing.h"
#include "messages/Common.h"
#include "values/PictureShape.h"
#include "windows/frame/shell.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

std::span<DocElement> Elements(Window window) { return ShownRows<DocElement>(window); }

void SetSelection(Window window, std::vector<int> elements) {
  WindowAt(window).selection = std::move(elements);
  shell.commandsChanged = true;
  InvalidateWindowRecord(window);
}

// Locking can load the form again, if another user has changed it. Then nothing is selected any more, so this checks
// the selection twice.
bool MayChangeSelected(Window window) {
  return !FormSelection(window).empty() && LockRecordForEdit(window) && !FormSelection(window).empty();
}

// Swaps edges that are in the wrong order, and makes a line exactly horizontal or vertical.
void Straighten(DocElement &element) {
  if (element.Right < element.Left) std::swap(element.Left, element.Right);
  if (element.Bottom < element.Top) std::swap(element.Top, element.Bottom);
  if (element.Kind != FormElement::line) return;
  if (element.Right - element.Left > element.Bottom - element.Top)
    element.Bottom = element.Top;
  else
    element.Right = element.Left;
}

template <class Change> void ChangeSelected(Window window, Change change) {
  if (!MayChangeSelected(window)) return;
  for (const int selected : FormSelection(window)) change(Elements(window)[selected]);
  InvalidateWindowRecord(window);
}

} // namespace

// ---- the selection --------------------------------------------------------------------------------------------------

std::vector<int> FormSelection(Window window) {
  std::vector<int> selection = WindowAt(window).selection;
  std::erase_if(selection, [&](int element) { return element >= std::ssize(Elements(window)); });
  return selection;
}

bool FormIsSelected(Window window, int element) { return std::ranges::count(WindowAt(window).selection, element) > 0; }

void FormDeselect(Window window) {
  if (!WindowAt(window).selection.empty()) SetSelection(window, {});
}

void FormClickSelect(Window window, int element, bool extend) {
  CommitFieldEdit(window);
  std::vector<int> selection = extend ? FormSelection(window) : std::vector<int>();
  if (std::ranges::count(selection, element) == 0) selection.push_back(element);
  SetSelection(window, selection);
}

void FormSelectInRect(Window window, const Rect &band) {
  for (int i = static_cast<int>(Elements(window).size()) - 1; i >= 0; i--) {
    const Rect rect = FormElementRect(window, Elements(window)[i]);
    if (rect.left > band.left && rect.top > band.top && rect.right < band.right && rect.bottom < band.bottom)
      FormClickSelect(window, i, true);
  }
}

// ---- changes --------------------------------------------------------------------------------------------------------

void FormAddElement(Window window, const Rect &rect, int kind) {
  constexpr int leastSize = 10;
  if (ShowOpenProperties() || !LockRecordForEdit(window)) return;
  if (Elements(window).size_bytes() + sizeof(DocElement) > LargestRowData) return ShowLangMessage(msg::TooManyRows);
  DocElement element{.Kind = static_cast<std::int16_t>(kind)};
  if (kind == FormElement::picture) element.Align = PictureShape::wholeBox;
  PlaceFormElement(window, element, rect);
  Straighten(element);
  if (kind != FormElement::line && rect.width() < leastSize) element.Right += leastSize;
  if (kind != FormElement::line && rect.height() < leastSize) element.Bottom += leastSize;
  MatRowInsert(DocVc::number, &Shown<DocVc>(window), 0, &element);
  FormClickSelect(window, 0, false);
  FormEditElement(window);
}

void FormMoveSelected(Window window, int dx, int dy) {
  ChangeSelected(window, [&](DocElement &element) {
    element.Left += dx;
    element.Right += dx;
    element.Top += dy;
    element.Bottom += dy;
  });
}

void FormResizeElement(Window window, const Rect &rect) {
  ChangeSelected(window, [&](DocElement &element) {
    PlaceFormElement(window, element, rect);
    Straighten(element);
  });
}

void FormReplaceElement(Window window, const DocElement &changed) {
  if (!MayChangeSelected(window)) return;
  DocElement &element = Elements(window)[FormSelection(window).front()];
  element = changed;
  Straighten(element);
  InvalidateWindowRecord(window);
}

void FormDeleteSelected(Window window) {
  if (ShowOpenProperties() || !MayChangeSelected(window)) return;
  for (int i = static_cast<int>(Elements(window).size()) - 1; i >= 0; i--)
    if (FormIsSelected(window, i)) RemoveRow(Shown<DocVc>(window), i);
  FormDeselect(window);
}

void FormSendToBack(Window window) {
  if (ShowOpenProperties() || !MayChangeSelected(window)) return;
  const auto behind = Elements(window).subspan(FormSelection(window).front());
  std::ranges::rotate(behind, behind.begin() + 1);
  FormDeselect(window);
}
