// The small window that tells about the item of the row at hand while a document is typed.
#pragma once

#include "core/m4val.h"

struct ItemInRow {
  std::string_view item = {}, location = {}, recipe = {};
  m4val margin = m4val::blank(), marginPercent = m4val::blank();
};
void FillItemStatusWindow(const ItemInRow &row); // nothing unless it is open
