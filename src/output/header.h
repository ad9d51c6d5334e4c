// What stands at the top of every page of a report: its title, the date, the company, and what was asked for.
#pragma once

#include <string_view>

// Lines 0 and 1. A heading that is not empty takes the place of the title.
void ReportHeaderLines(int report, std::string_view title, std::string_view heading);
