// core/ calls these functions, but other source folders define them, because core/ must not depend on those. A tool or
// test that links only core/ has to define them itself (tests/support/needs.cpp).
#pragma once

#include "core/text.h"
#include "desk/desktop.h"

// ---- definitions ---------------------------------------------------------------------------------------------------
str255 GetLangText(int number); // the language file's text with this number, or empty
bool IsSmallEdition();          // the small edition is for one person, and writes no log

// ---- records -------------------------------------------------------------------------------------------------------
str255 CurrentUserCode(); // code of the user who is logged in
bool RunsAsServer();      // if true, messages are logged and not shown

// ---- windows -------------------------------------------------------------------------------------------------------
// Converts the program's number of a window into the desktop's; 0: the window is not open.
desk::WindowId WindowOnDesktop(int window);
void ShowLogEntry(std::string_view entry); // shows the line in the log window, if it is open

// ---- modules -------------------------------------------------------------------------------------------------------
// Sends a command to the printer of the cash register, through the port that OpenPrinterPort has opened.
void CashRegisterPrinterCommand(int command, int printerType);
