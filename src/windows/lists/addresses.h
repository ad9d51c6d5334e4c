// Copies the addresses of the selected records to the clipboard, so that the user can paste them into other programs.
#pragma once

#include "windows/window/window.h"

#include <string>

bool CanCopyAddresses(Window window);         // lists of customers, suppliers and contacts
std::string SelectedAddresses(Window window); // lines end in CR; each address ends with a line that has one blank
