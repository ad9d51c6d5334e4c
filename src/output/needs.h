// What the report engine needs of the rooms above it. They define these functions.
// In tests without those rooms tests/support/needs.cpp does.
#pragma once

#include "database/records/needs.h" // messages, PollUserBreak
#include "registers/RcVc.h"

// ---- windows --------------------------------------------------------------------------------------------------------

// One line in the progress window, which opens when needed. Closing it gives the arrow back to the pointer.
void ShowProgressText(std::string_view text);
void CloseProgressWindow();
// While a report is written, the menus of the frame and the record buttons of the tool bar rest.
void RestMenus(bool rest);

// A report window (reportwindow.h). Its record is the run specification that the report was made by, with the text to
// search for and the selected item.
int OpenReportWindow(std::string_view title, const RcVc &spec); // 0: no window is free
RcVc &ReportWindowSpec(int window);
void ReportWritten(int window);                                                    // completely: it can be run again
void InvalidateWindow(int window);                                                 // paints all of it anew
std::int32_t ReportTop(int window);                                                // pixels that are scrolled away
void ScrollReport(int window, std::int32_t top, int visible, std::int32_t height); // as far as that goes
void ReportDrillDown(int window, int linkKind, std::string_view text, std::int32_t record);

// The rights of the current session's user (windows/frame/access.h).
bool MayRunReport(int number);
bool MayRunDocument(int number);
inline bool MayPrint(int number) { return number < 0 ? MayRunDocument(number) : MayRunReport(number); }
bool MayRunBatchJob(int job, const RcVc &spec = {}); // tells him which register he may not change for it

// ---- ledger ---------------------------------------------------------------------------------------------------------

std::int16_t MonthIndex(const tLongDate &date);  // January 1980 is 0
bool IsDateOpenForChange(const tLongDate &date); // ledger transactions of that day may still be changed

// ---- reports --------------------------------------------------------------------------------------------------------

// Fills in the months of the period; false when the report cannot run for it, which the user has been told.
bool CheckReportPeriod(RcVc &spec);
bool CheckRunPeriod(RcVc &spec); // of an export or import
// Start of the fiscal year, for a report that shows the year to date beside its period; empty when both begin together.
tLongDate YearToDateStart(const RcVc &spec);

// ---- exchange -------------------------------------------------------------------------------------------------------

void OpenStatusWindow(std::string_view title); // of exports and imports
void CloseStatusWindow();
void ShowStatusText(std::string_view text, int line); // line 1 or 2 of it, when it is open
void WriteFormatSection();                            // with the calls of writer.h
