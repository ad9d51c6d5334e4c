// Texts that get into a field as if they had been typed: by the keyboard, from a window to choose from, or from a
// record that was opened for the field.
#pragma once

#include "windows/window/window.h"

void TypeChar(Window window, char character);
void TypeIntoFocusField(Window window, std::string_view text);
void ClosePickWindow(Window window, std::string_view text); // types it into the owner

void PasteSpecial(Window window); // opens the window to choose from
