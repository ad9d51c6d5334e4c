// Commands of record windows and lists: what Print does, and the items of the class's own menu. Each module adds a
// table of them. For items that no row can describe, a class has the rule `menuItem` (windows/window/events.h).
#pragma once

#include "registers/RcVc.h"
#include "windows/needs.h"
#include "windows/window/window.h"

#include <span>
#include <variant>

constexpr int printItem = 0; // the command Print; menu items count from 1

namespace command {

// In a list the commands work on the selected records, in a record window on the record that is shown.

struct Act { // runs a record action; refused while the user changes the record
  int number;
  bool evenChanged = false; // allowed even then, as the action does not change the record
};
struct Document { // prints what the window shows; only approvals that are not stored yet are left out
  int number;
};
struct MarkedDocument { // prints a stored record by an action, which also marks it as printed
  int number, action;
};
struct Labels { // runs a batch of documents with this record as its selection
  int document;
};
struct Create { // makes another document from the record and opens it
  CreateFrom::Kind kind;
  int opens;
  int (*question)(Recid source) = nullptr; // number of a question that the user has to answer with yes first; 0: none
};
struct WorkOut { // works out values of the record in the window, without storing it
  CreateFrom::Kind kind;
};
struct Open { // opens a window that is owned by this one
  int windowClass;
  int field = 1;
};
using Custom = void (*)(Window window);

void Do(Window window, const Act &action);
void Do(Window window, const Document &document);
void Do(Window window, const MarkedDocument &document);
void Do(Window window, const Open &open);

// ---- for commands that are functions
bool IsStored(Window window);                          // true if the window shows a stored record without changes
void ShowAgain(Window window);                         // reads the record again, as the command may have changed it
RcVc ReportOn(int number, std::string_view selection); // specification of a report that is printed
void ShowItemStatus(Window window);

} // namespace command

struct ClassCommand {
  int windowClass, item;
  std::variant<command::Act, command::Document, command::MarkedDocument, command::Labels, command::Create,
               command::WorkOut, command::Open, command::Custom>
      what;
};
void AddRecordCommands(std::span<const ClassCommand> commands);

const ClassCommand *FindRecordCommand(int windowClass, int item); // null for none
void RunRecordCommand(Window window, int item);
