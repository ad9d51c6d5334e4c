// Addresses of the records that are selected in a list, for other programs.
#pragma once

#include "windows/window/window.h"

#include <string>

bool CanCopyAddresses(Window window);         // lists of customers, suppliers and contacts
std::string SelectedAddresses(Window window); // lines end in CR; a line with a blank follows each address
