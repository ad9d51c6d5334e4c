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
// True if the user has chosen the field's text in a window. Then it is a complete code, and not the beginning of one.
bool IsChosen(Window window);
// Call this before the window shows another record. It closes the lists that were opened for a field of the old record.
// A record window that was opened for a field stays open, but no longer fills in that field.
void LetGoOfChoices(Window window);

// Calls `work`, which moves the fields on the screen, such as a change of the window's size. The typed text stays in
// the editor, even if it is no valid value.
void KeepTyping(Window window, const std::function<void()> &work);

void PasteSpecial(Window window); // opens a window in which the user chooses a value for the field
