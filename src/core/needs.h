// What the core needs of the rooms above it. They define these functions; a tool or test that links only the
// core defines them itself (tests/support/needs.cpp).
#pragma once

#include "core/text.h"

str255 GetLangText(int number);   // definitions: the text of the language file, empty when there is none
str255 CurrentUserCode();         // who is logged in, for the log and printer settings
bool RunsAsServer();              // nothing is shown then
