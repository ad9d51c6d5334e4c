// File dialogs, the names of payment files for banks, and the printer port.
//
// File names are written as on Windows, with drives and backslashes; desktop->machine.localPath() gives the path on
// this machine.
#pragma once

#include "core/text.h"

#include <optional>

// ---- dialogs -------------------------------------------------------------------------------------------------------

// Empty when the user cancels the dialog.
using ChosenFile = std::optional<str255>;

ChosenFile ChooseDatabaseFile();
ChosenFile ChooseFileOfType(std::string_view type); // BMP, TXT, or SE for SIE accounting files
ChosenFile ChooseSaveFile(std::string_view proposedName = {});
// For a field of 20 characters. If the path is longer, returns only the file's name: the file then has to be in the
// program's folder.
ChosenFile ChooseBmpFile();

// ---- files ---------------------------------------------------------------------------------------------------------

// The name of a payment file in the folder where a bank's client program fetches it. With a `number` the file is named
// by today's date and the number, with 0 by the clock. Each of the two has a folder of its own, by default
// C:\HOIUPANK\UNSENT\ and C:\MB\OUT\; bank.ini in the program's folder can name others, one a line.
str255 BankOutboxFileName(int number);

// ---- printer port --------------------------------------------------------------------------------------------------

// Only one port, or file, is open at a time. With `cashRegister`, ClosePrinterPort first sends the commands that end a
// receipt.
bool OpenPrinterPort(std::string_view name, bool cashRegister = false);
bool PrinterPortWrite(std::string_view bytes);
void ClosePrinterPort();
