// Runs reports in a new company.
#pragma once

#include "output/medium.h"
#include "output/report.h"
#include "output/runs.h"
#include "support/company.h"

#include <gmock/gmock.h>

class ReportTest : public testing::Test {
protected:
  ReportTest() {
    formats.dateOrder = 2;
    formats.dateSeparator = "-";
    formats.fourDigitYear = formats.dayWidth = formats.monthWidth = 1;
    M4SetToday(); // 5 March 2005
    currentRun = {};
  }

  void run(int medium, const std::function<void(RcVc &)> &body, RcVc spec = {}) {
    if (!spec.rn) spec.rn = 1000;
    spec.Media = static_cast<std::int16_t>(medium);
    // A test may call this repeatedly with the default number 1000; the body added last is the one
    // that runs. currentRun must be filled before RunReportWithOutput(), which takes no arguments.
    const ::Run runs[] = {{spec.rn, body}};
    reports.add(runs);
    currentRun = spec;
    RunReportWithOutput();
  }

  Company company;
};
