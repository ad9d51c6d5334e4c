// In a list of customers, suppliers or contacts, the Copy command puts the addresses of the selected records on the
// clipboard, as text for other programs.
#pragma once

#include "windows/window/window.h"

#include <string>

bool CanCopyAddresses(Window window); // true for lists of customers, suppliers and contacts
// Lines end in CR. Each address ends with a line with one blank. For suppliers and contacts, this line is followed by
// one with the fax number.
std::string SelectedAddresses(Window window);
