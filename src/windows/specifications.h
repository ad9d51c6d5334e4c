// Specifications of reports, exports, documents and maintenances: what they start with.
#pragma once

#include "core/text.h"

struct RcVc;

void InitReportSpec(RcVc &specification, int windowClass); // emptied, with the defaults of the class
str255 DefaultPeriodText();
