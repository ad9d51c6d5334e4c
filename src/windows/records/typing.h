// Puts text into a field as if the user had typed it: from the keyboard, from a choice window, or the code of a record
// that was opened for the field.
#pragma once

#include "windows/window/window.h"

#include <functional>

void TypeChar(Window window, char character);
void TypeInListBox(Window window, char letter); // selects the line that begins with the typed letters
void TypeIntoFocusField(Window window, std::string_view text);
// Closes the window and types `text` into the field for which it was opened.
void ClosePickWindow(Window window, std::string_view text);
// Whether the field's text was chosen in a window. Then it is a complete code and not an abbreviation.
bool IsChosen(Window window);
// Call it when the window is about to show another record. Lists that were opened for a field of the old record close.
// A new record that was begun for a field stays open, but no longer fills in that field.
void LetGoOfChoices(Window window);

// For work that only moves the fields on the screen. Keeps the typed text in the editor, even if it is no valid value.
void KeepTyping(Window window, const std::function<void()> &work);

void PasteSpecial(Window window); // opens the choice window of the field
