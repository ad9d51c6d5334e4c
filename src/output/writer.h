// The report writer: what reports, documents and scripts print with, whatever medium the run goes to.
//
// Columns count from 0 to 480 across the page; 0 to 10 are places of the report's column layout. After the user has
// broken off the run every call is silent until the next start.
#pragma once

#include <string_view>

void RepStartWithHeaderNoSelection(std::string_view title); // the caller finishes the header
void RepHeaderFinish();
void RepEnd();

void RepBeginLine(int height);
void RepEndLine();
// Alignment 1 ends the text at the column. The link kind tells what a click on it opens, 0: nothing.
void RepText(int column, int linkKind, std::string_view text, int alignment);

enum RulePen { blackRule = 2, lightRule = 4 };
void RepRuleBetween(int from, int to, int pen);
