// Report 87: the journals of sales and purchases, one after the other, each with all kinds of its documents.
#include "core/userbreak.h"
#include "messages/Common.h"
#include "output/needs.h"
#include "output/runs.h"
#include "reports/sales/door.h"

void CombinedJournals(RcVc &spec) {
  using Option = std::int16_t RcVc::*;
  // The journals of invoices, receipts, purchase invoices, supplier payments, goods receipts and deliveries.
  static const struct {
    Option asked;                // set if the user wants this journal
    std::int16_t report;         // number of the journal in the list of reports
    std::vector<Option> options; // set to 1 before the journal is printed, so that it lists all kinds of documents
  } journals[] = {
      {&RcVc::Opt12, 1, {&RcVc::Opt3, &RcVc::Opt4, &RcVc::Opt5, &RcVc::Opt6, &RcVc::Opt7}},
      {&RcVc::Opt13, 13, {&RcVc::Opt3}},
      {&RcVc::Opt14, 26, {&RcVc::Opt3, &RcVc::Opt4, &RcVc::Opt5, &RcVc::Opt6}},
      {&RcVc::Opt15, 28, {&RcVc::Opt3}},
      {&RcVc::Opt17, 53, {&RcVc::Opt3}},
      {&RcVc::Opt18, 7, {&RcVc::Opt3}},
  };
  // Opt2 adds documents that are not approved. In the journal of supplier payments, Opt1 does this.
  spec.Opt1 = spec.Opt2 = spec.Opt2 != 0;
  const RcVc common = spec; // each journal gets a copy of these settings, and options of its own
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
