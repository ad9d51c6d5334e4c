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
// Returns the path of a picture. The field that stores it holds only 20 characters. If the path is longer, returns only
// the file's name, and the file has to be in the program's folder.
ChosenFile ChooseBmpFile();

// ---- files ---------------------------------------------------------------------------------------------------------

// Returns the path of a new payment file, where the bank's program looks for it. The name contains the date and
// `number` or, if this is 0, the time.
str255 BankOutboxFileName(int number);

// ---- printer port --------------------------------------------------------------------------------------------------

// Opens a printer port such as LPT1, or a file. Closes the port that was open before. With `cashRegister`,
// ClosePrinterPort first sends the commands that end a cash receipt.
bool OpenPrinterPort(std::string_view name, bool cashRegister = false);
bool PrinterPortWrite(std::string_view bytes);
void ClosePrinterPort();
