// After a power cut, a killed program or a failing disk, the database still has every change that it confirmed.
#include "engine/database.h"

#include <csignal>
#include <map>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using Articles = std::map<Recid, std::string>; // by record id, as the text that Read() returns

// Stores, replaces and deletes articles at random, and remembers in `articles` what the database should have then.
struct RandomWork {
  std::mt19937 random{7};
  Articles articles;
  std::int32_t serial = 0;

  void step() {
    const std::string group(1, static_cast<char>('A' + random() % 5));
    const std::string rows(random() % 3 * 700, 'x');
    const bool closed = random() % 4 == 0;
    if (articles.empty() || random() % 2) {
      const Recid id = Store(++serial, group, rows, closed);
      articles[id] = Read(id);
      return;
    }
    const Recid id = std::next(articles.begin(), random() % articles.size())->first;
    if (random() % 3 == 0) {
      EXPECT_TRUE(D4RecordIDDelete(Article::number, id));
      articles.erase(id);
    } else {
      EXPECT_TRUE(Replace(id, ++serial, group, rows, closed));
      articles[id] = Read(id);
    }
  }
};

Articles AllArticles() {
  Articles all;
  for (std::int32_t n = 1; n <= D4KeyCount(Article::number, "Serial"); n++) {
    Article article{.rows = DetachedRows};
    Recid id;
    D4KeyReadNth(Article::number, "Serial", n, &article, &id);
    all[id] = Read(id);
  }
  return all;
}

using Crash = DatabaseTest;

// The test stops the same work at thousands of places and opens the file after each, which takes time. So it is split
// into eight tests that can run in parallel, and each looks at every eighth place.
constexpr std::size_t Eighths = 8;
class Eighth : public DatabaseTest, public testing::WithParamInterface<std::size_t> {};

TEST_P(Eighth, EveryStopLeavesTheStateBeforeOrAfterAStore) {
  D4CloseDatabase();
  const std::string before = content();
  // Each state of the articles, with the number of tape entries when it was complete.
  std::vector<std::pair<std::size_t, Articles>> states{{0, {}}};
  disk.entries.clear();
  ASSERT_EQ(D4OpenDatabase(file), 0);
  RandomWork work;
  for (int i = 0; i < 70; i++) {
    DVP *view = i % 10 == 5 ? D4LockServerView() : nullptr; // an open view keeps old sectors from being reused
    if (i % 6 == 0) {
      const DiskHold hold;
      // A large hold (stores that are committed together) writes to the file before its commit.
      for (int j = 0; j < (i == 60 ? 1500 : 4); j++) work.step();
    } else if (i % 6 == 3) {
      {
        const UnsyncedCommits together;
        for (int j = 0; j < 5; j++) work.step();
        EXPECT_EQ(Store(-1, "A", std::string(LargestRowData + 1, 'x')), NoRecord); // refused; only this store is undone
        work.step();
      }
      i % 12 == 3 ? work.step() : void(D4SyncCommits());
    } else {
      work.step();
    }
    if (view) D4ReleaseServerView(view);
    states.emplace_back(disk.entries.size(), work.articles);
  }
  D4CloseDatabase();
  const std::vector<Tape::Entry> entries = std::exchange(disk.entries, {});

  std::size_t next = 1; // the first state that was not yet confirmed at the stop
  PullThePlugEverywhere(entries, before, [&](std::size_t entry, const std::string &stopped) {
    if (entry % Eighths != GetParam()) return;
    while (next < states.size() && states[next].first <= entry) next++;
    expectWhole(stopped);
    std::filesystem::remove(desktop.folder / "stopped.odb"); // overwriting the old file would wait for the disk
    desktop.folder.write("stopped.odb", stopped);
    ASSERT_EQ(D4OpenDatabase(desktop.folder / "stopped.odb"), 0);
    const Articles found = AllArticles();
    D4CloseDatabase();
    EXPECT_TRUE(found == states[next - 1].second || (next < states.size() && found == states[next].second))
        << "stopped behind entry " << entry;
  });
}

INSTANTIATE_TEST_SUITE_P(Crash, Eighth, testing::Range(std::size_t(0), Eighths));

TEST_F(Crash, AKilledProcessLosesNothingThatItConfirmed) {
  D4CloseDatabase();
  for (int round = 0; round < 5; round++) {
    int pipes[2];
    ASSERT_EQ(pipe(pipes), 0);
    const pid_t child = fork();
    if (child == 0) {
      if (D4OpenDatabase(file) != 0) _exit(1);
      for (std::int32_t serial = D4KeyCount(Article::number, "Serial") + 1;; serial++)
        if (Store(serial, "A", std::string(900, 'x')) == NoRecord || write(pipes[1], &serial, sizeof serial) < 0)
          _exit(1);
    }
    close(pipes[1]);
    std::int32_t confirmed = 0;
    for (int i = 0; i < 20 + round * 13; i++) ASSERT_EQ(read(pipes[0], &confirmed, sizeof confirmed), 4);
    kill(child, SIGKILL);
    while (read(pipes[0], &confirmed, sizeof confirmed) == 4) {
    }
    close(pipes[0]);
    waitpid(child, nullptr, 0);

    expectWhole(content());
    ASSERT_EQ(D4OpenDatabase(file), 0);
    const std::int32_t count = D4KeyCount(Article::number, "Serial");
    EXPECT_TRUE(count == confirmed || count == confirmed + 1) << count << " of " << confirmed;
    EXPECT_EQ(ReadNth("Serial", count), std::to_string(count) + " A " + std::string(900, 'x'));
    D4CloseDatabase();
  }
}

} // namespace
