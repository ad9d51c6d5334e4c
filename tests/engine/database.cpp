// The database as a whole: what it stores, what it refuses, and what it does when its file or disk fails.
#include "engine/database.h"

#include "database/engine/bytes.h"
#include "database/engine/damage.h"
#include "database/engine/queues.h"
#include "database/engine/sectors.h"
#include "database/engine/segments.h"
#include "support/foreignfile.h"
#include "support/fuzz.h"

#include <cerrno>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Truly;
using Database = DatabaseTest;

TEST_F(Database, KeepsRecordsBlocksAndQueues) {
  const std::string rows(1500, 'r');
  // 1500 bytes of rows do not fit into one sector of 512 bytes, so this record needs several.
  const Recid first = Store(1, "A", rows), second = Store(2, "B");
  EXPECT_TRUE(Replace(second, 3, "C", "new"));
  for (BlockNumber block = 129; block < 161; block++) EXPECT_TRUE(D4BlockStore(block, &block, sizeof block));
  const std::string large(3000, 'b');
  // Block 140 exists already with a few bytes, so this replaces it with a much larger one.
  EXPECT_TRUE(D4BlockStore(140, large.data(), 3000));
  for (std::int16_t i = 0; i < 61; i++) EXPECT_TRUE(D4QueuePush(3, {i, 1, i * 1000}));
  // What follows must come from the file, and not from what the open database still had in memory.
  reopen();

  EXPECT_EQ(Read(first), "1 A " + rows);
  EXPECT_EQ(Read(second), "3 C new");
  Article article{.rows = DetachedRows};
  std::int32_t newest = 0;
  EXPECT_TRUE(D4RecordReadRecid(Article::number, first, &article, &newest));
  // With `DetachedRows`, the fields are read but the rows are not loaded, and the handle stays
  // empty.
  EXPECT_EQ(article.rows, Handle());
  EXPECT_EQ(newest, 1);

  // Asks for one byte more than the block has. The byte behind its end must come back as zero and
  // not keep the 'x'.
  std::string block(3001, 'x');
  D4BlockRead(140, block.data(), 3001);
  EXPECT_EQ(block, large + '\0');
  EXPECT_EQ(D4BlockSize(140), 3000);
  EXPECT_EQ(D4BlockSize(200), 0);
  // A node of this index has room for 31 entries, so the 32nd block split it into two.
  EXPECT_THAT(check(content()).nodeSizes, ElementsAre(15, 17));

  QueueEntry entry;
  EXPECT_FALSE(D4QueuePop(2, entry));
  EXPECT_FALSE(D4QueuePop(11, entry));
  // The queue gives back the newest entry first: 60000, then 59000, and 0 at the end.
  for (int i = 60; i >= 0; i--) {
    ASSERT_TRUE(D4QueuePop(3, entry));
    EXPECT_EQ(entry.c, i * 1000);
  }
  EXPECT_FALSE(D4QueuePop(3, entry));
}

TEST_F(Database, KeepsNothingThatLiesBetweenTheFields) {
  // `spare` is not a field of the record but memory between fields. Whatever stands there must
  // reach the file as zeros.
  Article article{.serial = 1, .spare = 0x5A5A};
  const Recid id = D4RecordInsert(Article::number, &article);
  EXPECT_EQ(check(content()).segments[id].substr(offsetof(Article, spare), 2), std::string(2, '\0'));
}

TEST_F(Database, OpensOnlyItsOwnFilesAndOnlyOnce) {
  EXPECT_EQ(D4CreateDatabase(desktop.folder / "none" / "test.odb"), CannotOpen);
  // The failed attempt leaves no database open, not even the one that was open before it. The
  // checks of the locked file below need that too.
  EXPECT_FALSE(D4DatabaseIsOpen());
  EXPECT_EQ(D4OpenDatabase(desktop.folder / "missing.odb"), CannotOpen);
  // Neither an empty file nor one of 100 bytes fills a single sector, so both count as cut off.
  // The 2000 bytes below are long enough, but their content is not that of a database.
  for (const std::string &content : {std::string(), std::string(100, '\1')})
    EXPECT_EQ(D4OpenDatabase(desktop.folder.write("other.odb", content)), IsCut);
  EXPECT_EQ(D4OpenDatabase(desktop.folder.write("other.odb", std::string(2000, 'x'))), OtherVersion);

  std::unique_ptr<File> other;
  // Holds the file open as another program would. Until `other` is reset, the database can neither
  // open the file nor create it anew.
  ASSERT_EQ(OpenFile(file, false, other), 0);
  EXPECT_EQ(D4OpenDatabase(file), InUseElsewhere);
  EXPECT_EQ(D4CreateDatabase(file), InUseElsewhere);
  other.reset();
  EXPECT_EQ(D4OpenDatabase(file), 0);
}

TEST_F(Database, AViewKeepsItsStateAndGivesTheSectorsBack) {
  const std::string rows(2000, 'x');
  std::vector<Recid> ids;
  for (int i = 0; i < 50; i++) ids.push_back(Store(i, "A", rows));

  DVP *const view = D4LockServerView();
  const auto change = [&](const char *group) {
    // The record id becomes the new serial. So the record `ids[7]`, first stored with serial 7,
    // later shows its own id as its serial.
    for (const Recid id : ids) EXPECT_TRUE(Replace(id, id, group, rows));
  };
  change("B");
  Store(100, "B");
  // The view was taken before the change, so it shows 50 records of group A, although there are
  // now 51 of group B.
  D4SelectView(view);
  EXPECT_EQ(D4KeyCount(Article::number, "Serial"), 50);
  EXPECT_EQ(Read(ids[7]), "7 A " + rows);
  // The serials start at 0, so the record with serial 8 is the ninth in the index.
  EXPECT_EQ(Find("Open", 8, "A", 0, true), "9: 8 A " + rows);
  {
    const DiskHold hold; // inside a hold (committed together) the newest state is read, whatever view is selected
    EXPECT_EQ(D4KeyCount(Article::number, "Serial"), 51);
  }
  // Selecting returns the view that was selected before. With null, the newest state is read
  // again.
  EXPECT_EQ(D4SelectView(nullptr), view);
  EXPECT_EQ(D4KeyCount(Article::number, "Serial"), 51);

  // When a view is released, the file reuses the sectors that only this view needed, although a later view is still
  // open. So the file hardly grows.
  const std::int64_t size = D4FileSize();
  DVP *const later = D4LockServerView();
  EXPECT_EQ(D4SnapshotCount(), 2);
  D4ReleaseServerView(view);
  change("C");
  EXPECT_LE(D4FileSize(), size + size / 8);
  D4SelectView(later);
  EXPECT_EQ(Read(ids[7]), std::to_string(ids[7]) + " B " + rows);
  // The view is still selected when it is released. The next read shows that reading then goes
  // back to the newest state.
  D4ReleaseServerView(later);
  EXPECT_EQ(Read(ids[7]), std::to_string(ids[7]) + " C " + rows);
  change("D");
  change("E");
  EXPECT_LE(D4FileSize(), size + size / 8);
}

// Writing to many separate places is what takes a disk longest, so a commit should need only a few writes.
TEST_F(Database, WhatACommitWritesLiesTogether) {
  constexpr int records = 3000, changes = 600;
  {
    // One hold makes the 3000 stores a single commit, which is much faster than a commit for each.
    const DiskHold hold;
    for (int i = 0; i < records; i++) Store(i, std::string(1, char('A' + i % 26)), std::string(i % 5 * 300, 'x'));
  }
  const std::int64_t size = D4FileSize();
  std::size_t writes = 0;
  for (int i = 0; i < changes; i++) {
    disk.entries.clear();
    const DiskHold hold;
    for (int j = 0; j < 10; j++) {
      // Spreads the changes over the whole file. In the first round the ids are 1, 332, 663 and so
      // on, and the second round starts at 1920. The + 1 keeps the ids between 1 and 3000.
      const Recid id = (i * 7919 + j * 331) % records + 1;
      Replace(id, id, std::string(1, char('A' + (i + j) % 26)), std::string(id % 5 * 300, 'y'));
    }
    writes += disk.entries.size();
  }
  EXPECT_LT(writes / changes, 10u);
  // The 6000 replaced records must largely reuse the room of old versions, or the file would grow
  // far more.
  EXPECT_LT(D4FileSize(), size * 3 / 2);
}

TEST_F(Database, TheCacheGrowsWithAChangeAndWritesItOnce) {
  // These are sizes in bytes: 2 MB, 4 MB, 5 MB and 1 MB. The change is larger than the most that
  // the cache may hold, so part of it must be passed on before the rest has room.
  constexpr Sector usual = 2 << 20, most = 4 << 20, all = 5 << 20, passedOn = 1 << 20;
  std::unique_ptr<File> other;
  ASSERT_EQ(OpenFile(desktop.folder / "other.odb", true, other), 0);
  SectorCache cache(*other, usual, most);
  disk.entries.clear();
  const auto fill = [&](Sector from, Sector to) {
    // Each sector contains its own place in the file, so that a mix-up is noticed when it is read
    // back.
    for (Sector sector = from; sector < to; sector += SectorSize) PutSector(cache.fill(sector), sector);
  };
  fill(0, most);
  // Up to its largest size, the cache keeps changed sectors in memory and writes nothing.
  EXPECT_EQ(disk.entries.size(), 0u);
  cache.passOn(0, passedOn);
  fill(most, all);
  cache.writeBack();
  std::size_t written = 0;
  for (const Tape::Entry &entry : disk.entries) written += entry.data.size();
  // Exactly 5 MB were written. If the sectors passed on early were written again by writeBack(),
  // the sum would be larger.
  EXPECT_EQ(written, all);
  // The second round reads after the cache has shrunk, so sectors that it dropped must come back
  // correctly from the file.
  for (int round = 0; round < 2; round++) {
    for (Sector sector = 0; sector < all; sector += SectorSize) ASSERT_EQ(GetSector(cache.read(sector)), sector);
    cache.shrink();
  }
}

TEST_F(Database, AFullFileRefusesTheWholeHoldAndGoesOn) {
  // The limit is a global value. It is lowered to 6 MB so that the file is soon full, and the last
  // line puts it back for the other tests.
  const Sector limit = std::exchange(largestFile, 6 << 20);
  const std::string rows(100000, 'x');
  std::vector<Recid> ids;
  {
    const DiskHold hold;
    while (ids.size() < 5) ids.push_back(Store(static_cast<std::int32_t>(ids.size()), "A", rows));
  }
  // This hold is opened by hand and not with DiskHold, because the test needs the result of
  // D4DiskFlush().
  D4DiskHold();
  Recid last = 0;
  // The 95 stores would need 9.5 MB, so one of them must fail before the loop runs out.
  for (int i = 5; i < 100 && last != NoRecord; i++) last = Store(i, "B", rows);
  EXPECT_EQ(Store(100, "B"), NoRecord); // after the failure, the rest of the hold changes nothing
  EXPECT_FALSE(D4DiskFlush());
  // Although two stores were refused, the user is told once for the whole hold.
  EXPECT_THAT(desktop.dialogs.errors, ElementsAre("The database file is full"));
  EXPECT_EQ(D4KeyCount(Article::number, "Serial"), 5);
  EXPECT_FALSE(D4Damaged());

  while (last = Store(50, "B", rows), last != NoRecord) ids.push_back(last);
  // Deleting must still work in a full file, since it is what makes room for the next store.
  for (const Recid id : ids) EXPECT_TRUE(D4RecordIDDelete(Article::number, id));
  EXPECT_NE(Store(60, "B", rows), NoRecord);
  largestFile = limit;
}

TEST_F(Database, RowsThatCouldNotBeReadBackAreRefused) {
  EXPECT_EQ(Store(1, "A", std::string(LargestRowData + 1, 'x')), NoRecord);
  EXPECT_EQ(desktop.dialogs.errors.size(), 1u);
  EXPECT_EQ(D4KeyCount(Article::number, "Serial"), 0);
  const std::string rows(LargestRowData, 'x');
  // Exactly the largest size is still accepted and can be read back whole.
  EXPECT_EQ(Read(Store(1, "A", rows)), "1 A " + rows);
}

TEST_F(Database, AFullDiskIsNoDamage) {
  const Recid id = Store(1, "A");
  // From here on each write fails with this error, until it is set back to 0.
  disk.writeError = ENOSPC;
  EXPECT_EQ(Store(2, "A"), NoRecord);
  EXPECT_FALSE(Replace(id, 3, "B"));
  EXPECT_THAT(desktop.dialogs.errors, ElementsAre("The disk is full", "The disk is full"));
  disk.writeError = 0;
  EXPECT_NE(Store(4, "A"), NoRecord);
  // Neither the refused store nor the refused replacement has left a trace. The records have no
  // rows, so each text ends with a space.
  EXPECT_EQ(ReadNth("Serial", 1) + ReadNth("Serial", 2), "1 A 4 A ");
}

// A refused import gives its disk space back, so that other programs can still write to that disk.
TEST_F(Database, ARefusedImportGivesItsRoomBack) {
  Store(1, "A");
  const std::int64_t size = D4FileSize();
  // The disk has room for 3 MB more, but the 98 records below need 9.8 MB.
  disk.room = size + (3 << 20);
  D4SetSafeMode(false);
  for (int i = 2; i < 100; i++) Store(i, "B", std::string(100000, 'x'));
  // Ending the bulk load reports that it failed, and then all of its records are gone, not just
  // those that found no room.
  EXPECT_FALSE(D4SetSafeMode(true));
  EXPECT_THAT(desktop.dialogs.errors, ElementsAre("The disk is full"));
  EXPECT_LE(D4FileSize(), size + (64 << 10)); // the file grows by many sectors at a time
  EXPECT_NE(Store(2, "C"), NoRecord);
  EXPECT_EQ(ReadNth("Serial", 1) + ReadNth("Serial", 2), "1 A 2 C ");
}

// The operating system reports a failed write only once and then forgets it. So when a later sync succeeds, the commits
// from before the failure may still be missing on the disk, and must not become the state of the file.
TEST_F(Database, CommitsWhoseSyncHasFailedNeverBecomeTheStateOfTheFile) {
  Store(1, "A");
  {
    const UnsyncedCommits together;
    Store(2, "A");
  }
  disk.writeError = ENOSPC;
  EXPECT_FALSE(D4SyncCommits());
  disk.writeError = 0;
  // Nothing fails any more at this moment, yet the sync must still be refused.
  EXPECT_FALSE(D4SyncCommits());
  D4CloseDatabase();
  // Just the first record is in the file, because it was synced before the commit whose sync
  // failed.
  EXPECT_EQ(check(content()).indexes["Articles:Serial"].size(), 1u);
}

TEST_F(Database, AFailingDiskEndsAllWriting) {
  Store(1, "A");
  rawExports = 0;
  const std::string before = content();
  disk.writeError = EIO;
  EXPECT_EQ(Store(2, "A"), NoRecord);
  disk.writeError = 0;
  EXPECT_TRUE(D4Damaged());
  // The disk works again, but after such an error the database refuses to write. Reading goes on,
  // as shown below.
  EXPECT_EQ(Store(3, "A"), NoRecord);
  // The first failure makes one raw export, and the refused store after it makes no other.
  EXPECT_EQ(rawExports, 1);
  EXPECT_EQ(ReadNth("Serial", 1), "1 A ");
  EXPECT_THAT(desktop.dialogs.errors, Contains("Filesystem error 5"));
  D4CloseDatabase();

  // A damaged database still opens, so that its records can be read. Opening it makes a new raw
  // export and tells the user.
  EXPECT_EQ(D4OpenDatabase(file), 0);
  EXPECT_EQ(rawExports, 2);
  EXPECT_THAT(desktop.dialogs.errors, Contains("This database is damaged"));
  EXPECT_EQ(Store(4, "A"), NoRecord);
  EXPECT_EQ(check(content()).indexes["Articles:Serial"].size(), 1u);
}

TEST_F(Database, AStrayPointerDoesNotReachTheFile) {
  const Recid id = Store(1, "A");
  const std::string before = content();
  // Changes one bit of a sector in memory, as a stray write of the program would. The checksum
  // must notice it when the sector is used next.
  const_cast<std::uint8_t *>(ReadSector(Header().segmentRoot))[100] ^= 1;
  EXPECT_EQ(Read(id), "");
  EXPECT_THAT(desktop.dialogs.errors, ElementsAre("Memory checksum problem"));
  EXPECT_EQ(Store(2, "A"), NoRecord);
  // The first sector is left out of the comparison, as the header may change. No other byte of the
  // file may differ.
  EXPECT_EQ(content().substr(512), before.substr(512));
}

TEST_F(Database, AServerEndsWhenItsDiskFails) {
  Store(1, "A");
  // EXPECT_EXIT runs this in a process of its own, so the changed globals do not reach the other
  // tests. The log lies in the shared folder and can be read here afterwards.
  const auto serve = [&] {
    runsAsServer = true;
    disk.writeError = EIO;
    Store(2, "A");
  };
  EXPECT_EXIT(serve(), testing::ExitedWithCode(1), "Filesystem error 5");
  EXPECT_THAT(desktop.folder.read("ovrin.log"), testing::HasSubstr("Filesystem error 5"));
}

TEST_F(Database, AServerTellsOfWhichRegisterARecordIsDamaged) {
  const Recid id = Store(1, "A");
  // The place must be looked up while the database is open. It is an offset in bytes, so it can be
  // used directly on the content of the file.
  const Sector first = FindSegment(id);
  D4CloseDatabase();
  std::string damaged = content();
  ASSERT_EQ(D4OpenDatabase(desktop.folder.write("damaged.odb", damaged.replace(first, 512, 512, '\0'))), 0);
  const auto serve = [id] {
    runsAsServer = true;
    Read(id);
  };
  // The pattern is a regular expression, so the dots stand for the brackets around the name.
  EXPECT_EXIT(serve(), testing::ExitedWithCode(1), "A record is damaged .ArticleVc.");
  EXPECT_THAT(desktop.folder.read("ovrin.log"), testing::HasSubstr("A record is damaged (ArticleVc)"));
}

TEST_F(Database, ClosingKeepsNoHalfChange) {
  Store(1, "A");
  D4DiskHold();
  Store(2, "A");
  // The database is closed while the hold is still open, so its store must be gone.
  reopen();
  EXPECT_EQ(D4KeyCount(Article::number, "Serial"), 1);

  D4SetSafeMode(false);
  Store(3, "A");
  reopen();
  EXPECT_EQ(ReadNth("Serial", 2), "3 A ") << "a bulk load is whole after each store";
}

// Whatever a damaged file contains, every call returns, and accesses only memory that it may.
TEST_F(Database, BelievesNothingThatADamagedFileSays) {
  {
    const DiskHold hold;
    // One record in 20 has long rows, so the file contains records of one sector and of several.
    for (int i = 0; i < 150; i++) Store(i, std::string(1, char('A' + i % 7)), std::string(i % 20 ? 0 : 1200, 'x'));
    D4BlockStore(130, "block", 5);
    D4QueuePush(0, {});
  }
  // Deleted records give the file free sectors too, whose links can then also be damaged.
  for (Recid id = 20; id < 30; id++) D4RecordIDDelete(Article::number, id);
  D4CloseDatabase();
  const std::string whole = content();
  for (Fuzz fuzz; fuzz.goesOn();) {
    std::string damaged = whole;
    for (int i = 0; i < 30; i++) { // every second change is near the start of a sector, where counts and links are
      const std::size_t sector = fuzz.below(whole.size() / 512) * 512, place = sector + fuzz.below(i % 2 ? 40 : 508);
      // Three kinds of wrong numbers: any value, a small one that could be a count, and the place
      // of a real sector, which can make links run in circles.
      const std::uint32_t numbers[] = {std::uint32_t(fuzz.random()), std::uint32_t(fuzz.below(200)),
                                       std::uint32_t(fuzz.below(whole.size() / 512) * 512)};
      // Writes at even places. A place is at most 507 bytes into its sector, so the four bytes end
      // before the next one.
      std::memcpy(&damaged[place / 2 * 2], &numbers[fuzz.below(3)], 4);
    }
    std::filesystem::remove(desktop.folder / "damaged.odb");
    // Refusing the file is a good answer as well. If it opens, the results below do not matter,
    // only that the calls return.
    if (D4OpenDatabase(desktop.folder.write("damaged.odb", damaged)) != 0) continue;
    for (int i = 0; i < 150; i += 3) {
      const DiskHold hold;
      ReadNth("Group", i);
      Find("Open", i, "C", 0, false);
      if (i % 15 != 0) continue;
      Replace(i, i, "B", "rows");
      D4RecordIDDelete(Article::number, i + 1);
      Store(i, "D");
      QueueEntry entry;
      D4QueuePop(0, entry);
      // The size comes from the damaged file and can be any number. The remainder keeps the length
      // within the five letters.
      D4BlockStore(130, "other", D4BlockSize(130) % 6);
    }
    D4CloseDatabase();
  }
}

struct Version {
  std::int32_t seqnr, serial;
  friend bool operator==(const Version &, const Version &) = default;
};
std::vector<Version> RecoverArticles() {
  std::vector<Version> versions;
  D4RawRecover([](BlockNumber number, bool isBlock) { return number == Article::number && !isBlock; },
               [&](const StoredVersion &version) {
                 Article article{.rows = DetachedRows};
                 D4RecordUnpack(Article::number, &article, version.data, version.length);
                 versions.push_back({version.seqnr, article.serial});
               },
               [](auto...) { return true; });
  // The versions are found in no order that the test could rely on, so they are sorted by their
  // sequence number.
  std::ranges::sort(versions, {}, &Version::seqnr);
  return versions;
}

TEST_F(Database, AllVersionsAreFoundWithoutTheTrees) {
  const Recid id = Store(1, "A", std::string(800, 'x'));
  D4BlockStore(130, "block", 5);
  Store(2, "A");
  Replace(id, 3, "A", std::string(800, 'y'));
  // The block took sequence number 2, so the articles have 1, 3 and 4. The replaced version is
  // found too.
  EXPECT_THAT(RecoverArticles(), ElementsAre(Version{1, 1}, Version{3, 2}, Version{4, 3}));
  D4CloseDatabase();
  std::string damaged = content();
  damaged.replace(2, 12, 12, '\x7'); // destroys the links to the free sectors and to the segment tree
  rawExports = 0;
  ASSERT_EQ(D4OpenDatabase(desktop.folder.write("damaged.odb", damaged)), 0);
  EXPECT_EQ(rawExports, 1);
  EXPECT_EQ(Read(id), "");
  // The replaced version with number 1 is not asked for, since its sectors were free and may have
  // been used again.
  EXPECT_THAT(RecoverArticles(), IsSupersetOf({Version{3, 2}, Version{4, 3}}));
}

// What D4RecoverNewest() finds in a damaged file. Each record is given as the text "serial group".
struct Left : Recovered {
  std::vector<std::string> records;
};
Left Recover(const std::filesystem::path &damaged) {
  EXPECT_EQ(D4OpenDatabase(damaged), 0);
  Left left;
  // Assigns just the base part. The callback has meanwhile filled `records` of the same object,
  // which must stay.
  static_cast<Recovered &>(left) =
      D4RecoverNewest([](BlockNumber number, bool isBlock) { return number == Article::number && !isBlock ? 0 : -1; },
                      [&](const StoredVersion &version) {
                        Article article{.rows = DetachedRows};
                        D4RecordUnpack(Article::number, &article, version.data, version.length);
                        left.records.push_back(std::to_string(article.serial) + " " + article.group.str());
                      },
                      [](auto...) { return true; });
  D4CloseDatabase();
  return left;
}

TEST_F(Database, WhatIsLeftOfADamagedFileIsTheCompanyAsItWas) {
  const std::string rows(1200, 'x');
  // The view is never released, so the old versions are still there when the file is closed.
  D4LockServerView(); // an open view keeps old versions of records from being overwritten
  const Recid moved = Store(1, "MOVED", rows), deleted = Store(2, "DELETED", rows), changed = Store(3, "OLD", rows);
  Store(4, "D", "lost for good");
  Replace(moved, 5, "MOVED", rows);
  Replace(changed, 3, "NEW", rows + "y");
  D4RecordIDDelete(Article::number, deleted);
  // Looked up after the replacement, so this is the sector of "NEW" and not of "OLD".
  const Sector newest = FindSegment(changed);
  Store(6, "F");
  const Sector key = State().indexes[DescribeRecord(Article::number).mainKey()->slot].root;
  D4CloseDatabase();
  const std::string whole = content();
  const auto left = [&](std::size_t place, std::string_view bytes) {
    std::string damaged = whole;
    return Recover(desktop.folder.write("damaged.odb", damaged.replace(place, bytes.size(), bytes)));
  };
  // Rounds down to the start of the sector: a text found at 5000 lies in the sector at 4608.
  const auto first = [&](std::string_view group) { return whole.find(group) / 512 * 512; };
  const std::string lost(512, '\0'), noTree(12, '\x7');
  constexpr std::size_t damagedFlag = 42, trees = 2, lastSeqnr = 48;

  const auto isArticle = [](const RegisterOrBlock &each) { return !each.isBlock && each.number == Article::number; };
  for (const auto &[place, bytes] : {std::pair<std::size_t, std::string_view>(damagedFlag, "\1"), {key, lost}}) {
    const Left all = left(place, bytes);
    // The records come in the order of their serials: "5 MOVED" has the lowest record id but comes
    // third.
    EXPECT_THAT(all.records, ElementsAre("3 NEW", "4 D", "5 MOVED", "6 F"));
    EXPECT_THAT(all.lost, IsEmpty());
  }
  // When the newest version of a record cannot be read, an older version is recovered if there is one: the keys show
  // that the record was not deleted.
  const Left older = left(newest, lost), missing = left(first("lost for good"), lost);
  EXPECT_THAT(older.records, ElementsAre("3 OLD", "4 D", "5 MOVED", "6 F"));
  EXPECT_THAT(missing.records, ElementsAre("3 NEW", "5 MOVED", "6 F"));
  for (const Left &damaged : {older, missing}) EXPECT_THAT(damaged.lost, ElementsAre(Truly(isArticle)));

  rawExports = 0;
  const Left all = left(trees, noTree);
  EXPECT_EQ(rawExports, 1);
  // Without the trees nothing shows which records were deleted, so "2 DELETED" comes back. The
  // result says so, and the caller can warn the user.
  EXPECT_FALSE(all.knowsDeleted);
  EXPECT_THAT(all.records, ElementsAre("2 DELETED", "3 NEW", "4 D", "5 MOVED", "6 F"));
  // Recovery ignores versions of a change that was never committed (here "6 F", above the header's `lastSeqnr`), and
  // versions that newer ones have partly overwritten (here "2 DELETED").
  std::string torn = whole;
  torn.replace(trees, noTree.size(), noTree).replace(lastSeqnr, 1, 1, static_cast<char>(whole[lastSeqnr] - 1));
  torn.replace(first("DELETED"), 4, whole.substr(newest, 4));
  EXPECT_THAT(Recover(desktop.folder.write("damaged.odb", torn)).records, ElementsAre("3 NEW", "4 D", "5 MOVED"));
  ASSERT_EQ(D4OpenDatabase(file), 0);
}

TEST_F(Database, ALinkOutOfTheFileIsCut) {
  const Recid id = Store(1, "A", std::string(800, 'x')), other = Store(2, "A");
  const Sector root = Header().segmentRoot;
  D4CloseDatabase();
  std::string damaged = content();
  const std::size_t begin = damaged.find("xxxx") / 512 * 512;
  // The bytes are the number 0x70000000 with its lowest byte first, a place far behind the end of
  // this file.
  for (const std::size_t place : {begin, std::size_t(root)}) damaged.replace(place, 4, std::string("\0\0\0\x70", 4));
  ASSERT_EQ(D4OpenDatabase(desktop.folder.write("damaged.odb", damaged)), 0);
  EXPECT_EQ(Read(id), "");
  // With false, the broken links are counted but left as they are, so the next call finds the same
  // two. With true they are cut, and a third call finds none.
  EXPECT_EQ(D4CutLostLinks(false, [](auto...) { return true; }), 2);
  EXPECT_EQ(D4CutLostLinks(true, [](auto...) { return true; }), 2);
  EXPECT_EQ(D4CutLostLinks(true, [](auto...) { return true; }), 0);
  EXPECT_EQ(desktop.folder.read("damaged.odb").substr(root, 4), "\xFF\xFF\xFF\xFF") << "a node ends with -1";
  // The first sector held 452 of the 800 bytes. The other 348 were behind the cut link and are
  // read as zeros.
  EXPECT_EQ(Read(id), "1 A " + std::string(452, 'x') + std::string(348, '\0'));
  EXPECT_EQ(Read(other), "2 A ");
}

TEST_F(Database, WorksOnAFileOfTheOtherKindOfMachine) {
  D4CloseDatabase();
  ASSERT_EQ(D4OpenDatabase(desktop.folder.write("test.odb", EmptyForeignFile())), 0);
  EXPECT_TRUE(foreignFile);

  std::vector<Recid> ids;
  // Stores the serials downwards, so that their order is the opposite of the record ids. Even
  // serials are in group B, and each third article is closed.
  for (int i = 300; i > 0; i--) ids.push_back(Store(i, i % 2 ? "A" : "B", "rows", i % 3 == 0));
  EXPECT_TRUE(Replace(ids[0], 1000, "A"));
  EXPECT_TRUE(D4RecordIDDelete(Article::number, ids[1]));
  reopen();
  EXPECT_EQ(ReadNth("Serial", 2), "2 B rows");
  // Serials 1 to 298 are left, and 1000 is the last one. So the search for 299 finds the 299th
  // entry.
  EXPECT_EQ(Find("Serial", 299, "", 0, false), "299: 1000 A ");
  // Of the 149 odd serials up to 298, 50 are closed. The other 99 and serial 1000 make 100 open
  // articles in group A, so group B starts at 101.
  EXPECT_EQ(Find("Open", 0, "B", 1, true), "101: 2 B rows");
}

} // namespace
