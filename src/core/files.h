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
// Returns the path, or only the file's name if the path has more than 20 characters: the field for it has no room for
// more. The file then has to be in the program's folder.
ChosenFile ChooseBmpFile();

// ---- files ---------------------------------------------------------------------------------------------------------

// The path of a new payment file. Two banks have programs that fetch such files, each from a folder of its own. With a
// `number`, the path is in the first bank's folder (C:\HOIUPANK\UNSENT\), and the name has today's date and the number.
// With 0 it is in the second bank's folder (C:\MB\OUT\), and the name has the date and the time. The two lines of
// bank.ini in the program's folder can name other folders.
str255 BankOutboxFileName(int number);

// ---- printer port --------------------------------------------------------------------------------------------------

// Opens a printer port such as LPT1, or a file. Closes the port that was open before. With `cashRegister`,
// ClosePrinterPort first sends the commands that end a cash receipt.
bool OpenPrinterPort(std::string_view name, bool cashRegister = false);
bool PrinterPortWrite(std::string_view bytes);
void ClosePrinterPort();
