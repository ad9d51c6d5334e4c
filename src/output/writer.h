// The report writer: what reports, exports, documents and scripts write with, whatever medium the run goes to.
// report.h makes these calls short for report bodies.
//
// Columns count from 0 to 480 across the page; 0 to 10 are places of the report's column layout (columns.h). Heights
// are points on paper and pixels in a window, 15 for a line of text. After the user has broken off the run every call
// is silent until the next start; RepEnd still closes the medium.
#pragma once

#include "output/calls.h"

// ---- a report -------------------------------------------------------------------------------------------------------

// With the header that every report has on each page: title, date, company, and what was asked for. A heading that is
// not empty stands there in place of the title.
void RepTitle(int languageText, std::string_view heading = {});
void RepStartWithHeader(std::string_view title, std::string_view heading = {});
void RepStartWithHeaderNoSelection(std::string_view title); // the caller finishes the header
void RepStart(std::string_view title);                      // without a header, and without a column layout
void RepEnd();

void RepClearHeader();
constexpr int headerLines = 10; // counted from 0; others are left out
void RepSetHeaderLeft(int line, std::string_view text);
// The line of the header that may change while the report is written. It names what goes on over a page, such as an
// account, at the top of the pages that follow.
constexpr int goingOnLine = headerLines;
void RepSetHeaderRight(int line, std::string_view text);
void RepHeaderFinish();

// ---- lines ----------------------------------------------------------------------------------------------------------

void RepBeginLine(int height);
void RepEndLine();
extern int reportLineHeight; // of the line that has begun
void RepLineFeed(int height);
inline void RepLineFeedOne() { RepLineFeed(1); }

// Alignment 1 ends the text at the column. The link kind tells what a click on it opens, 0: nothing.
void RepText(int column, int linkKind, std::string_view text, int alignment);
void RepLangText(int column, int linkKind, int languageText, int alignment);
void RepValueAt(int column, int linkKind, const FieldValue &value, int alignment);
void RepValueAt(const Place &place, const FieldValue &value);

enum RulePen { blackRule = 2, lightRule = 4, doubleRule = 6 };
void RepRule(int lastColumn, int pen); // from the left edge
void RepRuleBetween(int column, int lastColumn, int pen);
void RepPageBreak(bool last = false);

// ---- text files -----------------------------------------------------------------------------------------------------

// A field of the line, which goes up to a TAB.
void RepFieldValue(const FieldValue &value);
// Exactly so many characters, cut or filled up; alignment 1 puts the text at the right end.
str255 RepFormatFixedField(const FieldValue &value, int width, char fill, int alignment);
void RepFileField(std::string_view text); // as it is
void RepEndFileLine();
void RepNextFile(int number);                        // goes on in the next file for the bank
void RepStatusText(std::string_view text, int line); // line 1 or 2 of the status window

// ---- paper ----------------------------------------------------------------------------------------------------------

// The user's printer settings for this report or document.
void RepPageSetup(int number);
int RepPlatformCode(); // of the machine that prints
