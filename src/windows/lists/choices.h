// Choice windows: a list of codes, such as currencies, from which the user chooses one for a field.
//
// The module that adds such a window fills its list:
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

void FillChoices(Window window, std::span<const Choice> choices); // selects the first line
std::optional<std::string> ChosenCode(Window window);             // code of the selected line
// For choice windows whose codes are kept in settings, such as currencies. Returns nullopt for other windows.
std::optional<std::vector<Choice>> ChoicesInSettings(int windowClass);

// The user can fill in a field by choosing a record from a list. Returns the text that the field then gets: the value
// in the first column of the list.
str255 CodeInList(int windowClass, const void *record);

// Fills the list of a choice window, such as that for fonts or currencies. Does nothing if a module fills the list.
void FillKnownChoices(Window window);
bool IsChoiceWindow(Window window);
