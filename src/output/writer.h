// The report writer: reports, exports and scripts write with these calls, to the printer, window or file that the user
// has chosen. Report bodies use the shorter calls of report.h.
//
// Columns are positions on a page that is 480 units wide. The numbers 0 to 9 have a special meaning (columns.h).
// Heights are points on paper and pixels in a window; a line of text has 15. After the user has broken off a report,
// the calls do nothing until the next report starts.
#pragma once

#include "output/calls.h"

// ---- a report -------------------------------------------------------------------------------------------------------

// Start a report. The header of each page has the title, the date, the company and what the user has selected.
// `heading` is printed there instead of the title, if it is not empty.
void RepTitle(int languageText, std::string_view heading = {});
void RepStartWithHeader(std::string_view title, std::string_view heading = {});
void RepStartWithHeaderNoSelection(std::string_view title); // the caller calls RepHeaderFinish()
void RepStart(std::string_view title);                      // for exports, which have no header
void RepEnd();

void RepClearHeader();
constexpr int headerLines = 10;
void RepSetHeaderLeft(int line, std::string_view text); // `line`: 0 to 9, or goingOnLine; others are ignored
// A special line number for the name of a group, such as an account. The name is printed if the group continues on a
// new page.
constexpr int goingOnLine = headerLines;
void RepSetHeaderRight(int line, std::string_view text); // `line`: 0 to 9; others are ignored
void RepHeaderFinish();

// ---- lines ----------------------------------------------------------------------------------------------------------

void RepBeginLine(int height);
void RepEndLine();
extern int reportLineHeight; // the height of the line that has begun
void RepLineFeed(int height);
inline void RepLineFeedOne() { RepLineFeed(1); }

// With alignment 1, the text ends at the column. The link kind says what a double click on the text opens; 0: nothing.
void RepText(int column, int linkKind, std::string_view text, int alignment);
void RepLangText(int column, int linkKind, int languageText, int alignment);
void RepValueAt(int column, int linkKind, const FieldValue &value, int alignment);
void RepValueAt(const Place &place, const FieldValue &value);

enum RulePen { blackRule = 2, lightRule = 4, doubleRule = 6 };
void RepRule(int lastColumn, int pen); // draws a rule from the left edge to lastColumn
void RepRuleBetween(int column, int lastColumn, int pen);
void RepPageBreak(bool last = false);

// ---- text files -----------------------------------------------------------------------------------------------------

// Writes a field of the line and a TAB.
void RepFieldValue(const FieldValue &value);
// The value with exactly `width` characters, cut off or padded with `fill`. Alignment 1 puts the text at the right end.
str255 RepFormatFixedField(const FieldValue &value, int width, char fill, int alignment);
void RepFileField(std::string_view text); // writes the text without a TAB after it
void RepEndFileLine();
void RepNextFile(int number);                        // begins the next file, for exports that write several
void RepStatusText(std::string_view text, int line); // line 1 or 2 of the status window

// ---- paper ----------------------------------------------------------------------------------------------------------

// Uses the printer settings that the user has stored for this report or document.
void RepPageSetup(int number);
int RepPlatformCode(); // the kind of computer that prints
