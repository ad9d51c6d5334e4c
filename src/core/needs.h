// Functions that core/ calls, but that are defined in folders of src/ built on core/ (docs/architecture.md). A tool or
// test that links only core/ defines them itself (tests/support/needs.cpp).
#pragma once

#include "core/text.h"
#include "desk/desktop.h"

// ---- definitions ---------------------------------------------------------------------------------------------------
str255 GetLangText(int number); // the language file's text with this number, or empty
bool IsSmallEdition();          // the small edition is for one person, and writes no log

// ---- records -------------------------------------------------------------------------------------------------------
str255 CurrentUserCode(); // who is logged in, for the log and printer settings
bool RunsAsServer();      // if true, messages are logged and not shown

// ---- windows -------------------------------------------------------------------------------------------------------
desk::WindowId WindowOnDesktop(int window); // from the program's window number; 0: none
void ShowLogEntry(std::string_view entry);  // shows the line in the log window, if it is open

// ---- modules -------------------------------------------------------------------------------------------------------
// Sends the command to the open printer port with PrinterPortWrite.
void CashRegisterPrinterCommand(int command, int printerType);
