// Declares functions that output/ needs from higher layers, such as windows/ and ledger/ (docs/architecture.md). Lower
// layers do not include headers of higher ones. Tests without the higher layers use the functions in
// tests/support/needs.cpp.
#pragma once

#include "database/records/needs.h" // has functions that show messages to the user, and PollUserBreak
#include "registers/RcVc.h"

// ---- windows --------------------------------------------------------------------------------------------------------

// Shows a line in the progress window, which is opened when needed. CloseProgressWindow also restores the normal mouse
// pointer.
void ShowProgressText(std::string_view text);
void CloseProgressWindow();
// While a report is written, disables the menus of the frame and the record buttons of the tool bar.
void RestMenus(bool rest);

// Report windows (reportwindow.h). The record of such a window has the settings that the user chose for the report, the
// text that he searches for (FindText), and the selected item (SelItem).
int OpenReportWindow(std::string_view title, const RcVc &spec); // 0: no window is free
RcVc &ReportWindowSpec(int window);
void ReportWritten(int window);                                                    // call when the report is complete
void InvalidateWindow(int window);                                                 // repaints the whole window
std::int32_t ReportTop(int window);                                                // pixels above the visible part
void ScrollReport(int window, std::int32_t top, int visible, std::int32_t height); // stops at the end of the report
void ReportDrillDown(int window, int linkKind, std::string_view text, std::int32_t record);

// The rights of the current session's user (windows/frame/access.h).
bool MayRunReport(int number);
bool MayRunDocument(int number);
inline bool MayPrint(int number) { return number < 0 ? MayRunDocument(number) : MayRunReport(number); }
bool MayRunBatchJob(int job, const RcVc &spec = {}); // false: a message names the register that the user may not change

// ---- ledger ---------------------------------------------------------------------------------------------------------

std::int16_t MonthIndex(const tLongDate &date);  // months since January 1980
bool IsDateOpenForChange(const tLongDate &date); // ledger transactions of that day may still be changed

// ---- reports --------------------------------------------------------------------------------------------------------

// Checks the settings that the user chose for a report, and fills in those that depend on them: StartMonth and EndMonth
// come from the dates of the period. Returns false after a message if the report cannot be made.
bool CheckReportPeriod(RcVc &spec);
bool CheckRunPeriod(RcVc &spec); // checks the settings that the user chose for an export
// For reports that show the year to date beside their period: returns the start of the fiscal year. Empty if the period
// begins on that day.
tLongDate YearToDateStart(const RcVc &spec);

// ---- exchange -------------------------------------------------------------------------------------------------------

void OpenStatusWindow(std::string_view title); // for exports and imports
void CloseStatusWindow();
void ShowStatusText(std::string_view text, int line); // line 1 or 2 of the status window, if it is open
// Writes into an export file how its dates and numbers are formatted. An import needs this to read the file.
void WriteFormatSection();
