// Files that the user chooses, files for other programs, and the printer port that is written like one.
//
// Names of files are those of the program, with backslashes; desktop->machine.localPath() leads to the file.
#pragma once

#include "core/text.h"

#include <optional>

// ---- dialogs -------------------------------------------------------------------------------------------------------

// Nothing when the user gives up.
using ChosenFile = std::optional<str255>;

ChosenFile ChooseDatabaseFile();
ChosenFile ChooseFileOfType(std::string_view type); // BMP, TXT or SE for the books of Swedish programs
ChosenFile ChooseSaveFile(std::string_view proposedName = {});
// For a field of 20 characters: of a path that is longer only the name of the file, which then has to lie in the
// program's folder.
ChosenFile ChooseBmpFile();

// ---- files ---------------------------------------------------------------------------------------------------------

// Where the client programs of the banks fetch payment files. With a number the file is named by today and the number,
// with 0 by the clock. The two folders can be set in bank.ini in the program's folder, one a line; by default they are
// C:\HOIUPANK\UNSENT\ and C:\MB\OUT\.
str255 BankOutboxFileName(int number);

// ---- printer port --------------------------------------------------------------------------------------------------

// One port, or file, is open at a time. A cash-register printer is told when its receipt ends.
bool OpenPrinterPort(std::string_view name, bool cashRegister = false);
bool PrinterPortWrite(std::string_view bytes);
void ClosePrinterPort();
