// What stands at the top of every page of a report: its title, the date, the company, and what was asked for.
#pragma once

#include "registers/RcVc.h"

#include <string_view>

// Lines 0 and 1. A heading that is not empty takes the place of the title.
void ReportHeaderLines(std::string_view title, std::string_view heading);
// From line 1 on, as the report has it in its table (output/runs.h).
void SelectionSummaryLines(const RcVc &spec);
