// A check for jobs that print many documents: the user must have typed the record numbers, such as 1000:1199.
#pragma once

#include "database/records/rules.h"
#include "registers/RcVc.h"
#include "texts/DocumentBatches.h"

inline bool NamesNumbers(const RcVc &spec) {
  return !spec.SelText1.empty() || SetFieldError(texts::DocumentBatches::EnterNumbers, &RcVc::SelText1) == 0;
}
