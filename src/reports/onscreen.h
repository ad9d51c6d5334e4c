// For record actions that show a report about their record. They run in the user's own program, and ask for no other
// right than that to the report.
#pragma once

#include "ledger/records/actions.h"
#include "messages/Common.h"
#include "windows/frame/access.h"
#include "windows/jobs/jobs.h"

inline ActionResult ShowOnScreen(RcVc spec) {
  if (!MayRunReport(spec.rn)) {
    ShowLangMessage(msg::NoRight);
    return ActionResult::refused;
  }
  spec.Media = Medium::window;
  StartReport(spec);
  return ActionResult::done;
}
