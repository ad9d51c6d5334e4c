// The printer settings that each user has stored for reports and documents.
#pragma once

#include "core/needs.h"
#include "definitions/convert.h"
#include "desk/desktop.h"

// `number` is the number of a report, or the negative number of a document. `platform` is the kind of computer that
// prints: other kinds cannot use its settings.
desk::PageSetup LoadPageSetup(int number, int platform = OwnPlatformCode,
                              std::string_view user = CurrentUserCode()); // empty when none is stored
void SavePageSetup(int number, const desk::PageSetup &setup, int platform = OwnPlatformCode);
void DeletePageSetup(int number, int platform = OwnPlatformCode);

// Lets the user change and store his settings. With `afresh` his stored settings are deleted first, and the dialog
// shows those of the printer.
void PageSetupDialog(int number, bool afresh);
