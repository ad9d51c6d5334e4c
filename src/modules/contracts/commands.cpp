// What Print and the items of their own menus do in the windows of contracts.
#include "windows/frame/commands.h"
#include "ledger/records/actionnumbers.h"
#include "modules/contracts/door.h"
#include "registers/ActivityVc.h"
#include "registers/ContractVc.h"
#include "windows/classes.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"

using namespace command;

namespace {

void NewActivityForContract(Window window) {
  const Str<20> customer = Shown<ContractVc>(window).CustCode;
  const Window activity = OpenWindowOfClass(ActDClass, {.another = true});
  if (!NewRecordInWindow(activity)) return;
  SetField(activity, &ActivityVc::CustCode, customer);
  TellFieldStored(activity, FieldNumber(activity, &ActivityVc::CustCode), true);
  FocusField(activity, FieldNumber(activity, &ActivityVc::EMCode));
}

} // namespace

std::span<const ClassCommand> ContractCommands() {
  static const ClassCommand commands[] = {
      {ContractListClass, printItem, Act{RecordActions::printContract}},
      {ContractListClass, 1, Act{RecordActions::closeContract}},
      {ContractListClass, 2, Act{RecordActions::reportCustomer}},
      {ContractListClass, 3, Act{RecordActions::beginActivity}},
      {ContractClass, printItem, Document{-21}},
      {ContractClass, 1, Act{RecordActions::reportCustomer, true}},
      {ContractClass, 2, NewActivityForContract},
  };
  return commands;
}
