// The printer settings that a user has stored for a report or document, by its number (documents have negative
// numbers). A report is always printed with the settings of the user at the workstation that prints, even if another
// user has started it. Settings may name a file, and only the user of a machine may choose which file is written there.
//
// Settings contain data of the printer's driver, which other kinds of machines do not understand. So they are stored
// with the platform code of the machine that prints. A server that works for a client uses the client's code.
#pragma once

#include "core/needs.h"
#include "definitions/convert.h"
#include "desk/desktop.h"

desk::PageSetup LoadPageSetup(int number, int platform = OwnPlatformCode,
                              std::string_view user = CurrentUserCode()); // empty when none is stored
void SavePageSetup(int number, const desk::PageSetup &setup, int platform = OwnPlatformCode);
void DeletePageSetup(int number, int platform = OwnPlatformCode);

// Lets the user change and store his settings. With `afresh` his stored settings are deleted first, and the dialog
// shows those of the printer.
void PageSetupDialog(int number, bool afresh);
