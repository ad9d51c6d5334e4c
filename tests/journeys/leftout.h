// A table of jobs, each with something that falls through and the message that names it.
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
  std::function<std::string(int n)> leaveOut; // the n-th thing that falls through from then on, and how it is named
  int said;
};

class LeftOutJourney : public Journey {
protected:
  template <class T> static Record<T> entered(Record<T> record) {
    EXPECT_EQ(record ? UpdateRecord(record) : InsertRecord(record), 0);
    return record;
  }

  // How many there are in the message, told by their names or left away.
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

  // Nothing is said before it is there. Of many each is still named or counted, though a client has little room for it.
  // `clearAway` is for what the next job would name, too.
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
