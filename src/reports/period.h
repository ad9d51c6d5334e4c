// The period of a report, and the fiscal year that it lies in. What the dispatcher asks before every run, CheckReportPeriod
// and CheckRunPeriod, and YearToDateStart stand in output/needs.h.
#pragma once

#include "core/date.h"

tLongDate LatestFiscalYearStart();
