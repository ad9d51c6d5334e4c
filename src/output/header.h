// The header of every page of a report: its title, the date, the company, and what the user has selected.
#pragma once

#include "registers/RcVc.h"

#include <string_view>

// Sets the first two lines of the header (0 and 1). If `heading` is not empty, it replaces the title.
void ReportHeaderLines(std::string_view title, std::string_view heading);
// Adds the lines that show what the user has selected, below the title. Each report defines these lines when it is
// added to the list of reports (`head` in output/runs.h).
void SelectionSummaryLines(const RcVc &spec);
