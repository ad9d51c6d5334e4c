// What Print and the menu items do in contract windows.
#include "windows/frame/commands.h"
#include "classes/contracts.h"
#include "classes/sales.h"
#include "database/records/session.h"
#include "ledger/records/actionnumbers.h"
#include "lists/documents.h"
#include "modules/contracts/door.h"
#include "registers/ActivityVc.h"
#include "registers/ContractVc.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"

using namespace command;

namespace {

// Opens a window with a new activity for the customer. His code is entered as if the user had typed it: his names are
// filled in, and if he has a warning, the window shows it.
void NewActivityFor(Str<20> customer) {
  const Window activity = OpenWindowOfClass(ActDClass, {.another = true});
  if (!NewRecordInWindow(activity)) return;
  SetField(activity, &ActivityVc::CustCode, customer);
  const int field = FieldNumber(activity, &ActivityVc::CustCode);
  FollowAgain(activity, FieldAt(activity, field));
  TellFieldStored(activity, field, true);
  FocusField(activity, FieldNumber(activity, &ActivityVc::EMCode));
}

void NewActivityForContract(Window window) { NewActivityFor(Shown<ContractVc>(window).CustCode); }

// Does nothing on a server that works for a client, as no user is there to fill in the activity.
ActionResult BeginActivity(ContractVc &contract, Recid) {
  if (!ServingClient()) NewActivityFor(contract.CustCode);
  return ActionResult::done;
}

} // namespace

std::span<const RecordAction> ContractWindowActions() {
  static const RecordAction actions[] = {
      Action<ContractVc>{.number = RecordActions::beginActivity, .run = BeginActivity, .whileEdited = Edited::runs},
  };
  return actions;
}

std::span<const ClassCommand> ContractCommands() {
  static const ClassCommand commands[] = {
      {ContractListClass, printItem, Act{RecordActions::printContract}},
      {ContractListClass, 1, Act{RecordActions::lockContract}},
      {ContractListClass, 2, Act{RecordActions::reportCustomer}},
      {ContractListClass, 3, Act{RecordActions::beginActivity}},
      {ContractClass, printItem, Document{DocType::contract}},
      {ContractClass, 1, Act{RecordActions::reportCustomer, true}},
      {ContractClass, 2, NewActivityForContract},
  };
  return commands;
}
