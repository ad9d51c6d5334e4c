// What the core needs of the rooms above it. They define these functions; a tool or test that links only the
// core defines them itself (tests/support/needs.cpp).
#pragma once

#include "core/text.h"
#include "desk/desktop.h"

// ---- definitions ---------------------------------------------------------------------------------------------------
str255 GetLangText(int number); // the text of the language file, empty when there is none
bool IsSmallEdition();          // the language file is that of the small edition: one module, and no log

// ---- records -------------------------------------------------------------------------------------------------------
str255 CurrentUserCode(); // who is logged in, for the log and printer settings
bool RunsAsServer();      // nothing is shown then

// ---- windows -------------------------------------------------------------------------------------------------------
desk::WindowId WindowOnDesktop(int window); // by the program's number for it, 0: none
void ShowLogEntry(std::string_view entry);  // in the log window, when it is open

// ---- modules -------------------------------------------------------------------------------------------------------
// Writes the bytes of the command with PrinterPortWrite.
void CashRegisterPrinterCommand(int command, int printerType);
