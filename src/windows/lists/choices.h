// Choice windows: a list of codes from which the user chooses one for a field. The field opens the window (typing.h).
// OK, Enter and a double click type the chosen code into the field.
//
//   WindowRulesFor<WithoutRecord>{
//       .windowClass = SerialPickClass,
//       .afterOpen = [](Window window, WithoutRecord &) { FillChoices(window, SerialsFor(WindowOwner(window))); },
//   }
//
// Choice windows whose codes are in a settings block are filled here and need no such rule.
#pragma once

#include "windows/window/window.h"

struct Choice {
  std::string code, name; // `name` may be empty
};

void FillChoices(Window window, std::span<const Choice> choices);      // selects the first line
std::optional<std::string> ChosenCode(Window window);                  // code of the selected line
std::optional<std::vector<Choice>> ChoicesInSettings(int windowClass); // nullopt if the class lists no settings

// The text that a field gets when a record is chosen for it from a list: the record's value in the first column.
str255 CodeInList(int windowClass, const void *record);

// Used by genericrules.cpp.
void FillKnownChoices(Window window);
bool IsChoiceWindow(Window window);
