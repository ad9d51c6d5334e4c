// Lets a record action show a report about its record in a window. The user only needs the right to the report.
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
