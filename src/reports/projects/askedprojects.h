// The projects that the user selected for a report. The windows of all project reports use the same fields for this.
#pragma once

#include "registers/ProjectVc.h"
#include "reports/walks.h"

inline AskedProjects ProjectsOf(const RcVc &spec) {
  return {.codes = spec.SelText1,
          .customers = spec.SelText3,
          .leader = spec.SelText2,
          .projectClass = spec.SelCode1,
          .open = spec.Opt20 != 0,
          .closed = spec.Opt21 != 0,
          .order = ProjectOrder(std::clamp<int>(spec.Opt9, 0, int(ProjectOrder::byClass)))};
}
