// The printer settings that a user keeps for one report or document, by its number (of documents: negative). They count at
// his own workstation only: a setup may name a file, and what others print there must not choose one.
//
// They belong to a machine: what the driver of one printer wrote, no other one understands. So they are found by the
// platform code of the machine that prints, which for a server that works for a client is the client's.
#pragma once

#include "core/needs.h"
#include "definitions/convert.h"
#include "desk/desktop.h"

desk::PageSetup LoadPageSetup(int number, int platform = OwnPlatformCode,
                              std::string_view user = CurrentUserCode()); // an empty one when none is stored
void SavePageSetup(int number, const desk::PageSetup &setup, int platform = OwnPlatformCode);
void DeletePageSetup(int number, int platform = OwnPlatformCode);

// Lets the user change and store his setup; he begins with the printer's own one when `afresh`.
void PageSetupDialog(int number, bool afresh);
