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

// The path of a payment file for a bank. Two banks' programs fetch such files, each from a folder of its own. With a
// `number` the file is for the first folder, and named by today's date and the number. With 0 it is for the second
// folder, and named by date and time. The folders default to C:\HOIUPANK\UNSENT\ and C:\MB\OUT\. bank.ini in the
// program's folder can name others, one in each line.
str255 BankOutboxFileName(int number);

// ---- printer port --------------------------------------------------------------------------------------------------

// Opens a printer port, or a file in its place, and closes the one that is open. With `cashRegister`, ClosePrinterPort
// first sends the commands that end a receipt.
bool OpenPrinterPort(std::string_view name, bool cashRegister = false);
bool PrinterPortWrite(std::string_view bytes);
void ClosePrinterPort();
