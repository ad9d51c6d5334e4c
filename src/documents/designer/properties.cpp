// The windows in which the user types the properties of an element, or the settings of the form. These windows change a
// copy. The OK button puts the copy back into the form.
#include "classes/documents.h"
#include "documents/designer/designer.h"
#include "documents/forms/drawing.h"
#include "registers/DocRowVc.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"

#include <algorithm>
#include <cstring>

static_assert(sizeof(DocRowVc) == sizeof(DocElement));

namespace {

int PropertiesOf(const DocElement &element) {
  switch (element.Kind) {
  case FormElement::text: return DocTextVClass;
  case FormElement::line: return DocLineVClass;
  case FormElement::frame: return DocFrameVClass;
  case FormElement::field: return DocFldVClass;
  case FormElement::picture: return DocPictVClass;
  default: return 0;
  }
}

// The bytes of all fields of a form except its code and its elements.
std::span<std::byte> SettingsOf(DocVc &form) {
  return std::as_writable_bytes(std::span(&form, 1)).subspan(offsetof(DocVc, DocName));
}

template <class Fill> void OpenWithCopy(Window window, int windowClass, Fill fill) {
  if (ShowOpenProperties() || windowClass == 0) return;
  CommitFieldEdit(window);
  const Window opened = OpenWindowOfClass(windowClass, {.owner = window});
  if (!opened) return;
  CommitFieldEdit(opened);
  fill(opened);
  InvalidateWindowRecord(opened);
  FocusField(opened, 1);
}

} // namespace

// If a window with an element's properties is open, brings it to the front and returns true. The caller must then not
// change the selection or the order of the elements: the OK button of that window replaces the selected element.
bool ShowOpenProperties() {
  for (int windowClass = DocTextVClass; windowClass <= DocFldVClass; windowClass++)
    if (const Window open = FindWindowOfClass(windowClass)) return BringWindowForward(open), true;
  return false;
}

void FormEditElement(Window window) {
  if (FormSelection(window).empty()) return;
  const DocElement element = ShownRows<DocElement>(window)[FormSelection(window).front()];
  OpenWithCopy(window, PropertiesOf(element), [&](Window opened) { Shown<DocElement>(opened) = element; });
}

void FormOpenSettings(Window window, int windowClass) {
  OpenWithCopy(window, windowClass, [&](Window opened) {
    std::ranges::copy(SettingsOf(Shown<DocVc>(window)), SettingsOf(Shown<DocVc>(opened)).begin());
    // DocName must be empty: a form with a name here cannot be printed, and no window shows this field.
    Shown<DocVc>(opened).DocName.clear();
  });
}

void FormApplyElement(Window properties) {
  const Window window = WindowOwner(properties);
  const DocElement &typed = Shown<DocElement>(properties);
  if (const auto selection = FormSelection(window); !selection.empty())
    if (std::memcmp(&ShownRows<DocElement>(window)[selection.front()], &typed, sizeof typed) != 0)
      FormReplaceElement(window, typed);
  CloseWindowSlot(properties);
}

void FormApplySettings(Window settings) {
  const Window window = WindowOwner(settings);
  const auto typed = SettingsOf(Shown<DocVc>(settings));
  if (!std::ranges::equal(typed, SettingsOf(Shown<DocVc>(window))) && LockRecordForEdit(window))
    std::ranges::copy(typed, SettingsOf(Shown<DocVc>(window)).begin());
  CloseWindowSlot(settings);
}
