// The header of every page of a report: its title, the date, the company, and what the user has selected.
#pragma once

#include "registers/RcVc.h"

#include <string_view>

// Sets lines 0 and 1 of the header. A heading, if there is one, replaces the title.
void ReportHeaderLines(std::string_view title, std::string_view heading);
// Adds the lines that show what the user has selected, from line 1 on. The report's table row defines them (`head` in
// output/runs.h).
void SelectionSummaryLines(const RcVc &spec);
