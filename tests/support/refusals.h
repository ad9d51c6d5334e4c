// Returns rows for an access group (AccessVc) that refuse everything which the window "Access groups" can refuse.
#pragma once

#include "definitions/valuelists.h"
#include "registers/AccessVc.h"
#include "values/AccessKind.h"

#include <vector>

inline std::vector<AccessVc::Row> RefusalOfEverything() {
  std::vector<AccessVc::Row> rows;
  for (std::int16_t kind = AccessKind::window; kind <= AccessKind::fileImport; kind++)
    for (int i = 0; !ValueListAt(kind + 2, i).text.empty(); i++)
      rows.push_back({.Kind = kind, .Id = ValueListAt(kind + 2, i).code});
  return rows;
}
