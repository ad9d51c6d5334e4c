// A check for batches that start only if the user has typed the numbers of the records to print.
#pragma once

#include "database/records/rules.h"
#include "registers/RcVc.h"
#include "texts/DocumentBatches.h"

inline bool NamesNumbers(const RcVc &spec) {
  return !spec.SelText1.empty() || SetFieldError(texts::DocumentBatches::EnterNumbers, &RcVc::SelText1) == 0;
}
