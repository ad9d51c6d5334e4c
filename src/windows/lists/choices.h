// Choice windows: a list of codes, such as currencies, from which the user chooses one for a field. PasteSpecial opens
// the window (typing.h). OK, Enter and a double click type the chosen code into the field.
//
//   WindowRulesFor<WithoutRecord>{
//       .windowClass = SerialPickClass,
//       .afterOpen = [](Window window, WithoutRecord &) { FillChoices(window, SerialsFor(WindowOwner(window))); },
//   }
//
// Codes from the settings, such as currencies, need no `afterOpen`: ChoicesInSettings has them.
#pragma once

#include "windows/window/window.h"

struct Choice {
  std::string code, name; // `name` may be empty
};

void FillChoices(Window window, std::span<const Choice> choices);      // selects the first line
std::optional<std::string> ChosenCode(Window window);                  // code of the selected line
std::optional<std::vector<Choice>> ChoicesInSettings(int windowClass); // nullopt if the codes are not in settings

// The user can fill in a field by choosing a record from a list. Returns the text that the field then gets: the value
// in the first column of the list.
str255 CodeInList(int windowClass, const void *record);

// genericrules.cpp calls these for every window.
void FillKnownChoices(Window window);
bool IsChoiceWindow(Window window);
