// Puts text into a field as if the user had typed it. The text comes from the keyboard, the clipboard, a choice window,
// or a record that was created for the field.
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
// Call this before the window shows another record. Closes the lists from which the user chooses a value for a field of
// the old record. Windows in which he creates a record for such a field stay open, but do not fill in the field any
// more.
void LetGoOfChoices(Window window);

// Calls `work` while the user is typing in a field. `work` can move the field, for example by changing the window's
// size. The typed text is kept, even if it is no valid value yet.
void KeepTyping(Window window, const std::function<void()> &work);

void PasteSpecial(Window window); // opens a window in which the user chooses a value for the field
