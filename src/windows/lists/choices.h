// Windows with a list of texts from which a field takes a code. They open for the field (typing.h); OK, Enter and a double
// click type the chosen code into it.
//
//   WindowRulesFor<WithoutRecord>{
//       .windowClass = SerialPickClass,
//       .afterOpen = [](Window window, WithoutRecord &) { FillChoices(window, SerialsFor(WindowOwner(window))); },
//   }
//
// Those whose choices stand in the settings are filled here.
#pragma once

#include "windows/window/window.h"

struct Choice {
  std::string code, name; // the name may be missing
};

void FillChoices(Window window, std::span<const Choice> choices);      // the first one is selected
std::optional<std::string> ChosenCode(Window window);                  // of the selected line
std::optional<std::vector<Choice>> ChoicesInSettings(int windowClass); // none for other classes

// What a field takes from a list of records: it stands in the first column.
str255 CodeInList(int windowClass, const void *record);

// For the generic rules.
void FillKnownChoices(Window window);
bool IsChoiceWindow(Window window);
