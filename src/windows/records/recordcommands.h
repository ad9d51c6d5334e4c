// Commands of record windows and lists: what Print does, and the items of the menu "Operations" that a window class can
// have. Each module adds a table of ClassCommand. A menu item that does not fit into this table is handled by
// `menuItem` in WindowRules (windows/window/events.h).
#pragma once

#include "registers/RcVc.h"
#include "windows/needs.h"
#include "windows/window/window.h"

#include <span>
#include <variant>

// Stands for the command Print. The items of the menu "Operations" have the numbers from 1.
constexpr int printItem = 0;

namespace command {

// In a list the commands work on the selected records, in a record window on the record that is shown.

struct Act { // does something with the record, such as approving it; not possible while the user changes the record
  int number;
  bool evenChanged = false; // true: possible even while the user changes the record, as the action only reads it
};
struct Document { // prints the record with its unsaved changes
  int number;
};
// Prints the record and marks it as printed. If the user has not saved his changes yet, it is only printed.
struct MarkedDocument {
  int number, // the document that is printed, such as DocType::order
      action; // prints the record and marks it as printed, such as RecordActions::printOrder
};
struct Labels { // prints labels for the record, such as one for each unit of a goods receipt
  int document;
};
struct Create { // makes another document from the record and opens it
  CreateFrom::Kind kind;
  int opens;
  int (*question)(Recid source) = nullptr; // returns the number of a question that the user has to confirm, or 0
};
struct WorkOut { // calculates values of the record in the window, without storing it
  CreateFrom::Kind kind;
};
struct Open { // opens another window, which belongs to this one and closes with it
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
RcVc ReportOn(int number, std::string_view selection); // settings that print report `number` about `selection`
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
