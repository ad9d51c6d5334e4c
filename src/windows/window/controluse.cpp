// What happens when the user clicks a button, tab, check box or radio button, or chooses it by its letter.
#include "classes/documents.h"
#include "classes/frame.h"
#include "database/records/needs.h"
#include "messages/Editing.h"
#include "output/findings.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"
#include "windows/window/controls.h"
#include "windows/window/events.h"
#include "windows/window/pages.h"
#include "windows/window/painting.h"
#include "windows/window/windowrecord.h"

#include <cstring>

int ControlOfLetter(Window window, std::uint8_t letter) {
  const auto &controls = WindowDefinition(window).controls;
  for (int item = 0; item < std::ssize(controls); item++)
    if (controls[item].mnemonic == letter && IsPageShown(window, controls[item].page) &&
        ControlAt(window, item).enabled)
      return item;
  return -1;
}

// Whether the user may use the control now. If not, a message is shown. Tabs are always allowed.
static bool MayUse(Window window, int item) {
  const auto &controls = WindowDefinition(window).controls;
  if (item < 0 || item >= static_cast<int>(controls.size())) return false;
  const ControlKind kind = controls[item].kind;
  const std::uint32_t told = messageCount;
  if (kind == ControlKind::pageTab || kind == ControlKind::tabButton || AskMayUseControl(window, item)) return true;
  if (messageCount == told) ShowLangMessage(msg::CannotBeChanged);
  return false;
}

namespace {

void PressButton(Window window, int item) {
  const ControlItem &control = WindowDefinition(window).controls[item];
  const int windowClass = WindowClassOf(window);
  const auto command = static_cast<ToolCommands>(control.offset);
  if (WindowTypeOf(window) == wtBar) return ToolCommand(window, command);
  if (windowClass == AboutClass) return CloseWindowSlot(window);
  if (windowClass == ProgressClass) return void(CloseWindowAsk(window));
  if (control.kind == ControlKind::button && command == ToolCommands::defaultAction) // the buttons Run and OK
    return void(DefaultWindowAction(window));
  // In the dialogs of the form designer, every button but OK is Cancel. It closes the dialog, and the form stays as it
  // is.
  if (windowClass >= DocTextVClass && windowClass <= DocFldVClass) return CloseWindowSlot(window);
  AmidTyping(window, [&] {
    if (control.kind == ControlKind::pageTab) SelectPage(window, control.high);
    TellButtonPressed(window, item, true);
  });
}

// Changes the field of a check box or radio button. Does nothing if the record may not be changed.
void Mark(Window window, int item) {
  if (!LockRecordForEdit(window)) return;
  AmidTyping(window, [&] {
    const ControlItem &control = WindowDefinition(window).controls[item];
    void *field = ValueAt(window, {.offset = control.offset});
    if (!field) return;
    const TypedField typed(window, {.number = item, .offset = control.offset});
    std::int16_t before;
    std::memcpy(&before, field, sizeof before);
    const std::int16_t value = control.kind == ControlKind::radioButton ? control.value : before == 0;
    std::memcpy(field, &value, sizeof value);
    if (value != before) typed.follow();
    TellButtonPressed(window, item, value != before);
  });
  DrawControls(window, false);
}

} // namespace

void UseControl(Window window, int item) {
  if (!MayUse(window, item)) return;
  const ControlItem &control = WindowDefinition(window).controls[item];
  switch (control.kind) {
  case ControlKind::button:
  case ControlKind::pageTab: return PressButton(window, item);
  case ControlKind::checkBox:
  case ControlKind::radioButton: return Mark(window, item);
  case ControlKind::tabButton: return SelectTab(window, control.value);
  case ControlKind::scrollBar: return;
  }
}
