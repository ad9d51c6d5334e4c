// Lets other reports print a list of activities.
#pragma once

#include "output/report.h"

// Prints the latest `count` activities of the customer up to today, newest first, with their texts. `withOpen` includes
// activities that are not done.
void PrintLatestActivities(Report &report, std::string_view customer, int count, bool withOpen);
