// What Print does in a window, and the items of its own menu. Each module has a table of them for its windows; classes
// that do more than a row can say have a rule `menuItem` (windows/window/events.h).
#pragma once

#include "registers/RcVc.h"
#include "windows/needs.h"
#include "windows/window/window.h"

#include <span>
#include <variant>

constexpr int printItem = 0; // beside those of the menu, from 1

namespace command {

// Everything works on the records that are selected in a list, or on the one that the window shows.

struct Act { // of the record, by its number; not while it is being changed
  int number;
  bool evenChanged = false; // it only looks at the record
};
struct Document { // printed as the record stands in the window, but for approvals that are not stored yet
  int number;
};
struct MarkedDocument { // the same, but a record that is stored keeps in mind that it was printed
  int number, action;
};
struct Labels { // a batch of documents for the one record
  int document;
};
struct Create { // a document, which opens
  CreateFrom::Kind kind;
  int opens;
  int (*question)(Recid source) = nullptr; // that the user has to agree to first; 0 for none
};
struct WorkOut { // in the record, which is being edited then
  CreateFrom::Kind kind;
};
struct Open { // a window that belongs to this one
  int windowClass;
  int field = 1;
};
using Custom = void (*)(Window window);

void Do(Window window, const Act &action);
void Do(Window window, const Document &document);
void Do(Window window, const MarkedDocument &document);
void Do(Window window, const Open &open);

// ---- for commands that are functions
bool IsStored(Window window);                          // it shows a record as the database has it
void ShowAgain(Window window);                         // the command may have changed the record
RcVc ReportOn(int number, std::string_view selection); // to the printer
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
