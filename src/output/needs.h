// What the report engine needs of the rooms above it. They define these functions; until then, and in tests without
// those rooms, tests/support/needs.cpp does.
#pragma once

#include "database/records/needs.h" // messages, PollUserBreak
#include "registers/RcVc.h"

// ---- windows --------------------------------------------------------------------------------------------------------

// One line in the progress window, which opens when needed. Closing it gives the arrow back to the pointer.
void ShowProgressText(std::string_view text);
void CloseProgressWindow();
// While a report is written, the menus of the frame and the record buttons of the tool bar rest.
void RestMenus(bool rest);

// ---- ledger ---------------------------------------------------------------------------------------------------------

std::int16_t MonthIndex(const tLongDate &date); // January 1980 is 0

// ---- reports --------------------------------------------------------------------------------------------------------

// Fills in the months of the period; false when the report cannot run for it, which the user has been told.
bool CheckReportPeriod(RcVc &spec);

// ---- exchange -------------------------------------------------------------------------------------------------------

void OpenStatusWindow(std::string_view title); // of exports and imports
void CloseStatusWindow();
void ShowStatusText(std::string_view text, int line); // line 1 or 2 of it, when it is open
str255 DefaultExportFileName(const RcVc &spec);       // proposed in the dialog, empty: none
void WriteFormatSection();                            // with the calls of writer.h
