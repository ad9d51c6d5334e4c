// Texts that get into a field as if they had been typed: by the keyboard, from a window to choose from, or from a
// record that was opened for the field.
#pragma once

#include "windows/window/window.h"

#include <functional>

void TypeChar(Window window, char character);
void TypeInListBox(Window window, char letter); // goes to the line that begins with what is typed
void TypeIntoFocusField(Window window, std::string_view text);
void ClosePickWindow(Window window, std::string_view text); // types it into the field for which the window was opened
bool IsChosen(Window window); // such a text was the last one: it stands for itself, and is no short code
// The window shows another record. What was opened to fill in a field of the one before has nothing to do with it: lists
// close, and a new record that was begun from one goes on by itself.
void LetGoOfChoices(Window window);

// For work that only gives the fields other places on the screen: what has been typed stays as it is, whether its field can
// take it or not.
void KeepTyping(Window window, const std::function<void()> &work);

void PasteSpecial(Window window); // opens the window to choose from
