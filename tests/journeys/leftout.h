// Base class for tests of jobs that skip some records, such as drafts, and have to name them in a message at the end.
#pragma once

#include "definitions/language.h"
#include "output/runs.h"
#include "support/journey.h"

#include <gmock/gmock.h>

#include <regex>
#include <set>

struct JobThatLeavesOut {
  const char *what;
  std::function<void()> job;
  std::function<std::string(int n)> leaveOut; // adds a record that the job has to skip; returns its name
  int said;
};

class LeftOutJourney : public Journey {
protected:
  template <class T> static Record<T> entered(Record<T> record) {
    EXPECT_EQ(record ? UpdateRecord(record) : InsertRecord(record), 0);
    return record;
  }

  // Returns how many skipped records the message reports: those that it names, and those that it only counts, as in
  // "1001, 1002 ... (+12)".
  static std::size_t namedBehind(const std::string &words, const std::vector<std::string> &said) {
    static const std::regex list(R"(^([^.]*[^. ])( \.\.\. \(\+(\d+)\))?)");
    std::smatch found;
    for (const std::string &message : said)
      if (const auto at = message.find(words); at != message.npos) {
        const std::string names = message.substr(at + words.size());
        std::regex_search(names, found, list);
        const std::string shown = found[1];
        return std::ranges::count(shown, ',') + 1 + (found[3].matched ? std::stoul(found[3]) : 0);
      }
    return 0;
  }

  // Runs each job three times. Without a record to skip, it must not show its message. With one such record, the
  // message has to name it. With 15, it has to name or count each, although a client gets only a short message.
  // `clearAway` deletes records that the next job would skip, too.
  void expectNamed(std::span<const JobThatLeavesOut> cases, const std::function<void()> &clearAway = {}) {
    const auto saidBy = [&](const std::function<void()> &job) {
      job();
      return std::exchange(screen.dialogs.errors, {});
    };
    for (const auto &[what, job, leaveOut, said] : cases) {
      SCOPED_TRACE(what);
      const std::string words = GetLangText(said).str();
      EXPECT_THAT(saidBy(job), testing::Not(testing::Contains(testing::HasSubstr(words))));
      const std::string name = leaveOut(0);
      runFailed = false;
      EXPECT_THAT(saidBy(job), testing::Contains(testing::HasSubstr(words + name)));
      EXPECT_FALSE(runFailed);
      std::set<std::string> names = {name};
      for (int n = 1; n < 15; n++) names.insert(leaveOut(n));
      EXPECT_EQ(namedBehind(words, saidBy(job)), names.size());
      if (clearAway) clearAway();
    }
  }
};
