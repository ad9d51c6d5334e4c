#include "reports/statements/door.h"

#include "output/jobqueue.h"

#include <algorithm>

void JoinStatements() {
  std::vector<Run> runs = {{19, KeyFigures}, {21, BalanceSheet}, {22, IncomeStatement}, {33, VATReport}};
  for (int own = 0; own < 5; own++) {
    runs.push_back({firstOwnKeyFigures + own, OwnKeyFigures});
    runs.push_back({firstOwnBalanceSheet + own, OwnBalanceSheet});
    runs.push_back({firstOwnIncomeStatement + own, OwnIncomeStatement});
  }
  reports.add(runs);
  ConnectBuiltins(BuiltinGroup::balances, ScriptBalanceCalls());
}

std::string TitleOf(const RcVc &spec) {
  if (!spec.SelText1.empty()) return spec.SelText1.str();
  if (const auto kept = RepDefaultRangeText(spec.rn); !kept.empty()) return kept.str();
  const auto &listed = TheLanguage().reports;
  const auto entry = std::ranges::find(listed, spec.rn, &JobEntry::number);
  return entry == listed.end() ? "" : entry->name;
}
