// Choice windows: a list of codes, such as currencies, from which the user chooses one for a field. PasteSpecial opens
// the window (typing.h). OK, Enter and a double click type the chosen code into the field.
//
//   WindowRulesFor<WithoutRecord>{
//       .windowClass = SerialPickClass,
//       .afterOpen = [](Window window, WithoutRecord &) { FillChoices(window, SerialsFor(WindowOwner(window))); },
//   }
//
// If the codes are in a settings block, no such rule is needed: ChoicesInSettings fills the window.
#pragma once

#include "windows/window/window.h"

struct Choice {
  std::string code, name; // `name` may be empty
};

void FillChoices(Window window, std::span<const Choice> choices);      // selects the first line
std::optional<std::string> ChosenCode(Window window);                  // code of the selected line
std::optional<std::vector<Choice>> ChoicesInSettings(int windowClass); // nullopt if the codes are not in settings

// When the user chooses a record in a list, a field gets this text: what the list's first column shows for the record.
str255 CodeInList(int windowClass, const void *record);

// The default rules (genericrules.cpp) call these for every window.
void FillKnownChoices(Window window);
bool IsChoiceWindow(Window window);
