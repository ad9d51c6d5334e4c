// Record actions call ShowOnScreen() to show a report in a window, such as the status of a customer. Users who have no
// right to the report only get a message.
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
