// A table of jobs, each with something that falls through and the message that names it.
#pragma once

#include "definitions/language.h"
#include "output/runs.h"
#include "support/journey.h"

#include <gmock/gmock.h>

struct JobThatLeavesOut {
  const char *what;
  std::function<void()> job;
  std::function<std::string()> leaveOut; // what falls through from then on
  int said;
};

class LeftOutJourney : public Journey {
protected:
  template <class T> static Record<T> entered(Record<T> record) {
    EXPECT_EQ(record ? UpdateRecord(record) : InsertRecord(record), 0);
    return record;
  }

  // Nothing is said before it is there. `clearAway` is for what the next job would name, too.
  void expectNamed(std::span<const JobThatLeavesOut> cases, const std::function<void()> &clearAway = {}) {
    const auto saidBy = [&](const std::function<void()> &job) {
      job();
      return std::exchange(screen.dialogs.errors, {});
    };
    for (const auto &[what, job, leaveOut, said] : cases) {
      SCOPED_TRACE(what);
      const std::string words = GetLangText(said).str();
      EXPECT_THAT(saidBy(job), testing::Not(testing::Contains(testing::HasSubstr(words))));
      const std::string name = leaveOut();
      runFailed = false;
      EXPECT_THAT(saidBy(job), testing::Contains(testing::HasSubstr(words + name)));
      EXPECT_FALSE(runFailed);
      if (clearAway) clearAway();
    }
  }
};
