// Activities, as other reports list them.
#pragma once

#include "output/report.h"

// For the status of a customer: so many of those up to today, the newest first, with their texts.
void PrintLatestActivities(Report &report, std::string_view customer, int count, bool withOpen);
