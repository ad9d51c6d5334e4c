// What a batch cannot do without.
#pragma once

#include "database/records/rules.h"
#include "registers/RcVc.h"
#include "texts/DocumentBatches.h"

inline bool NamesNumbers(const RcVc &spec) {
  return !spec.SelText1.empty() || SetFieldError(texts::DocumentBatches::EnterNumbers, &RcVc::SelText1) == 0;
}
