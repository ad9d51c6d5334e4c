// Imports the sections "timebud" and "costbud", which have the planned and the actual figures of projects.
#include "database/records/imports.h"
#include "definitions/record.h"
#include "exchange/import/import.h"
#include "exchange/projects/door.h"
#include "exchange/text/form.h"
#include "messages/Common.h"
#include "modules/projects/takeover.h"

// Each record of the file gets a new, empty budget, so no values carry over from the one before.
// If the form cannot read it completely, nothing is taken over and the user gets a message at the
// end of the import.
template <class T> static void ReadBudgets() {
  const TextForm form(T::number);
  while (importFile.nextRecord()) {
    Record<T> budget;
    if (form.read(importFile, budget.buffer()))
      TakeOver(*budget);
    else
      TellAtImportEnd(msg::TooManyRows);
    ShowImported(budget->PRCode);
  }
}

static constexpr std::string_view timeBudgets = "timebud", costBudgets = "costbud";

bool IsProjectSection(std::string_view name) { return name == timeBudgets || name == costBudgets; }

// Any name except "timebud" is read as cost budgets, so ask IsProjectSection() first.
void ReadProjectSection(std::string_view name) {
  name == timeBudgets ? ReadBudgets<TimeBudgetVc>() : ReadBudgets<CostBudgetVc>();
}
