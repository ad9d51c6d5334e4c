// The addresses of the selected records as text. The Copy command puts them on the clipboard for other programs.
#pragma once

#include "windows/window/window.h"

#include <string>

bool CanCopyAddresses(Window window);         // lists of customers, suppliers and contacts
std::string SelectedAddresses(Window window); // lines end in CR; each address ends with a line that has one blank
