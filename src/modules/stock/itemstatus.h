// The small window that shows the stock and the margin of the current row's item while a document is edited.
#pragma once

#include "core/m4val.h"

struct ItemInRow {
  std::string_view item = {}, location = {}, recipe = {};
  m4val margin = m4val::blank(), marginPercent = m4val::blank();
};
void FillItemStatusWindow(const ItemInRow &row); // does nothing if the window is not open
