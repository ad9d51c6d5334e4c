// What Print and the menu items do in the project windows.
#include "classes/orders.h"
#include "classes/projects.h"
#include "core/services.h"
#include "ledger/records/actionnumbers.h"
#include "lists/documents.h"
#include "modules/projects/door.h"

using namespace command;

namespace {

void PrepayProject(Window window) {
  if (!IsStored(window)) return desktop->machine.beep();
  WorkOutRecord(CreateFrom::prepaymentFromProject, WindowRecordBuffer(window));
  ShowAgain(window);
}

} // namespace

std::span<const ClassCommand> ProjectCommands() {
  static const ClassCommand commands[] = {
      {ProjectClass, 1, PrepayProject},
      {TimeSheetListClass, printItem, Act{RecordActions::printTimeSheet}},
      {TimeSheetListClass, 1, Act{RecordActions::approveTimeSheet}},
      {TimeSheetClass, printItem, Document{DocType::timeSheet}},
      {WorkOrderListClass, printItem, Act{RecordActions::printWorkOrder}},
      {WorkOrderClass, printItem, Document{DocType::workOrder}},
  };
  return commands;
}
