#include "windows/window/titles.h"

#include "core/services.h"
#include "registers/DocVc.h"
#include "texts/Program.h"
#include "windows/window/windowrecord.h"

namespace {

int StateText(RecordState state) {
  using namespace texts::Program;
  switch (state) {
  case RecordState::view: return View;
  case RecordState::newRecord: return New;
  case RecordState::edit: return Edit;
  case RecordState::deleting: return Delete;
  case RecordState::list: return List;
  case RecordState::search: return Search;
  }
  return 0;
}

} // namespace

void SetWindowTitle(Window window, std::string_view title) {
  if (IsWindowOpen(window)) desktop->windows.setTitle(WindowAt(window).shown, title);
}

void SetWindowTitleFromState(Window window) {
  const WindowDesc &definition = WindowDefinition(window);
  std::string title = definition.name;
  switch (definition.type) {
  case wtReport: return; // the report has set its own title
  case wtForm:
    if (const DocVc &form = Shown<DocVc>(window); !form.Code.empty()) title += " " + form.Code.str();
    [[fallthrough]];
  case wtList:
  case wtRecord:
  case wtBlock:
  case wtBlockRows: title += ": " + GetLangText(StateText(WindowRecordState(window))).str(); break;
  default: break;
  }
  SetWindowTitle(window, title);
}
