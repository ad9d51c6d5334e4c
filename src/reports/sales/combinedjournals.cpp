// Report 87: the journals of sales and purchases, one after the other, each with all kinds of its documents.
#include "core/userbreak.h"
#include "messages/Common.h"
#include "output/needs.h"
#include "output/runs.h"
#include "reports/sales/door.h"

void CombinedJournals(RcVc &spec) {
  using Option = std::int16_t RcVc::*;
  static const struct {
    Option asked;
    std::int16_t report;
    std::vector<Option> options; // switched on for this journal
  } journals[] = {
      {&RcVc::Opt12, 1, {&RcVc::Opt3, &RcVc::Opt4, &RcVc::Opt5, &RcVc::Opt6, &RcVc::Opt7}}, // invoices
      {&RcVc::Opt13, 13, {&RcVc::Opt3}},                                                    // receipts
      {&RcVc::Opt14, 26, {&RcVc::Opt3, &RcVc::Opt4, &RcVc::Opt5, &RcVc::Opt6}},             // purchase invoices
      {&RcVc::Opt15, 28, {&RcVc::Opt3}},                                                    // supplier payments
      {&RcVc::Opt17, 53, {&RcVc::Opt3}},                                                    // goods receipts
      {&RcVc::Opt18, 7, {&RcVc::Opt3}},                                                     // deliveries
  };
  spec.Opt1 = spec.Opt2 = spec.Opt2 != 0; // drafts are listed by Opt2; for supplier payments, also by Opt1
  const RcVc common = spec;               // the same option has another meaning in each journal
  bool isComplete = true;
  for (const auto &[asked, report, options] : journals) {
    if (!(common.*asked) || userBreak) continue;
    if (!MayRunReport(report)) {
      isComplete = false;
      continue;
    }
    spec = common;
    spec.rn = report;
    for (const Option option : options) spec.*option = 1;
    reports.run(spec);
  }
  if (!isComplete) FailRun(msg::NoRight);
}
