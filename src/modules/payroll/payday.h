// What is asked for a pay day, and no period: the end of the one that is proposed elsewhere may lie before it.
#pragma once

#include "core/date.h"
#include "registers/RcVc.h"

inline void ProposePayDay(RcVc &spec) {
  spec.sStartDate = Today();
  spec.sEndDate = {};
}
