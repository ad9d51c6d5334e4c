#include "documents/designer/door.h"

#include "classes/documents.h"
#include "documents/designer/designer.h"
#include "windows/window/events.h"

namespace {

void FormArrowKey(Window window, desk::Key key, bool) {
  using desk::Key;
  FormMoveSelected(window, (key == Key::right) - (key == Key::left), (key == Key::down) - (key == Key::up));
}

void MenuItem(Window window, DocVc &, int item) {
  switch (item) {
  case 1: return FormOpenSettings(window, DocMainVClass);
  case 2: return FormOpenSettings(window, DocPCVClass);
  case 3: return FormOpenSettings(window, DocCopiesVClass);
  case 4: return FormSendToBack(window);
  }
}

template <void (*Apply)(Window)> WindowRules AppliedByOK(int windowClass) {
  return WindowRulesFor<WithoutRecord>{
      .windowClass = windowClass,
      .beforeDefaultAction = [](Window window, WithoutRecord &) { return Apply(window), false; },
  };
}

} // namespace

void JoinFormDesigner() {
  AddWindowContents({
      .type = wtForm,
      .resized = FormResized,
      .paintStatics = FormPaintHead,
      .paint = FormPaint,
      .deselect = FormDeselect,
      .press = FormPress,
      .track = FormTrack,
      .release = FormRelease,
      .arrow = FormArrowKey,
      .deleteSelected = FormDeleteSelected,
      .hasSelection = [](Window window) { return !FormSelection(window).empty(); },
  });
  static const WindowRules rules[] = {
      WindowRulesFor<DocVc>{
          .windowClass = FormClass,
          // For a button, `offset` is its command number. In this window it is the kind of element that the button
          // adds.
          .buttonPressed = [](Window window, DocVc &, FieldRef button, bool) { ChooseFormTool(window, button.offset); },
          .menuItem = MenuItem,
      },
      AppliedByOK<FormApplyElement>(DocTextVClass),
      AppliedByOK<FormApplyElement>(DocLineVClass),
      AppliedByOK<FormApplyElement>(DocFrameVClass),
      AppliedByOK<FormApplyElement>(DocFldVClass),
      AppliedByOK<FormApplyElement>(DocPictVClass),
      AppliedByOK<FormApplySettings>(DocMainVClass),
      AppliedByOK<FormApplySettings>(DocPCVClass),
      AppliedByOK<FormApplySettings>(DocCopiesVClass),
  };
  AddWindowRules(rules);
}
