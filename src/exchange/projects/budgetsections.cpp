// The sections "timebud" and "costbud": time and cost budgets that hold the work on a project too.
#include "database/records/imports.h"
#include "definitions/record.h"
#include "exchange/import/import.h"
#include "exchange/projects/door.h"
#include "exchange/text/form.h"
#include "messages/Common.h"
#include "modules/projects/takeover.h"

template <class T> static bool ReadBudgets() {
  const TextForm form(T::number);
  while (importFile.nextRecord()) {
    Record<T> budget;
    if (form.read(importFile, budget.buffer()))
      TakeOver(*budget);
    else
      TellAtImportEnd(msg::TooManyRows);
    ShowImported(budget->PRCode);
  }
  return true;
}

bool ReadProjectSection(std::string_view name) {
  if (name == "timebud") return ReadBudgets<TimeBudgetVc>();
  return name == "costbud" && ReadBudgets<CostBudgetVc>();
}
