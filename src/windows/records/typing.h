// Everything that fills in the field in which the user is working: typing, pasting, and choosing from a list.
#pragma once

#include "windows/window/window.h"

#include <functional>

void TypeChar(Window window, char character);
void TypeInListBox(Window window, char letter); // selects the line that begins with the typed letters
void TypeIntoFocusField(Window window, std::string_view text);
// Closes the window and types `text` into the field for which it was opened.
void ClosePickWindow(Window window, std::string_view text);
// True if the user has chosen the field's text from a list and not typed it. Then the text is a complete code; a typed
// text can also be the beginning of a code.
bool IsChosen(Window window);
// Call this before the window shows another record. Closes the lists in which the user chooses values for the record
// that it shows now.
void LetGoOfChoices(Window window);

// Closes the text editor of the field, calls `work`, and opens the editor again with the text that the user had typed
// so far.
void KeepTyping(Window window, const std::function<void()> &work);

void PasteSpecial(Window window); // opens a window in which the user chooses a value for the field
