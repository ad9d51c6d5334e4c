#include "windows/specifications.h"

#include "registers/RcVc.h"

void InitReportSpec(RcVc &, int) {}
str255 DefaultPeriodText() { return {}; }
