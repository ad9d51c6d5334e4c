// Keys: their order, searches in them, and records that live in them.
#include "database/engine/keys.h"
#include "engine/database.h"

#include <algorithm>
#include <random>

namespace {

using Keys = DatabaseTest;

struct Entry {
  std::string group;
  std::int32_t serial;
  Recid id;
};

// What a key should contain, as a plain sorted list. Entries with equal values are in the order in which they were
// stored.
struct List {
  // The fields that count in the order, group before serial. With only `byGroup`, two entries of
  // the same group are equal whatever their serials.
  bool byGroup, bySerial;
  std::vector<Entry> entries = {};

  bool before(const Entry &a, const Entry &b) const {
    if (byGroup && a.group != b.group) return a.group < b.group;
    return bySerial && a.serial < b.serial;
  }
  void insert(const Entry &entry) {
    const auto less = [this](const Entry &a, const Entry &b) { return before(a, b); };
    // upper_bound gives the place behind all equal entries, which keeps these in the order of
    // storing.
    entries.insert(std::upper_bound(entries.begin(), entries.end(), entry, less), entry);
  }
  void erase(Recid id) {
    std::erase_if(entries, [id](const Entry &entry) { return entry.id == id; });
  }
  // An entry keeps its place unless one of the fields of this key has changed.
  void replace(const Entry &old, const Entry &entry) {
    const auto place = std::ranges::find(entries, entry.id, &Entry::id);
    // Neither before the other means that the key's fields are the same. In a list by group, a new
    // serial alone therefore leaves the entry where it is. An id that is not in the list, such as
    // that of a record that was closed until now, is inserted.
    if (place != entries.end() && !before(old, entry) && !before(entry, old)) {
      *place = entry;
    } else {
      erase(entry.id);
      insert(entry);
    }
  }
};

// Must give the same text as Read() does for a record without rows, including the space at the
// end.
std::string TextOf(const Entry &entry) { return std::to_string(entry.serial) + " " + entry.group + " "; }

// The buffer starts full of 0xEE, so the two zeros show that BuildKey clears the gap itself. The
// 9s lie between the fields of the record and must not get into the key.
TEST(KeyData, HasNothingInTheGapsBetweenItsFields) {
  const KeyDesc key{.length = 8, .segments = {{.length = 2}, {.length = 4, .offset = 4, .keyOffset = 4}}};
  const std::uint8_t record[] = {1, 2, 9, 9, 3, 4, 5, 6};
  std::vector<std::uint8_t> built(8, 0xEE);
  BuildKey({}, key, record, built.data());
  EXPECT_EQ(built, (std::vector<std::uint8_t>{1, 2, 0, 0, 3, 4, 5, 6}));
}

TEST_F(Keys, AgreeWithSortedLists) {
  std::mt19937 random(3);
  List serials{false, true}, groups{true, false}, open{true, true};
  std::vector<Entry> all;
  const DiskHold hold;
  for (int step = 0; step < 6000; step++) {
    Entry entry{std::string(1 + random() % 2, static_cast<char>('A' + random() % 9)), std::int32_t(random() % 5000), 0};
    const bool closed = random() % 3 == 0;
    const std::size_t place = all.empty() ? 0 : random() % all.size();
    // Up to step 4000 five of eight steps store a record, afterwards two of eight. The rest are
    // shared between changes and deletions, so the keys first grow and then shrink.
    if (all.empty() || random() % 8 < (step < 4000 ? 5 : 2)) {
      entry.id = Store(entry.serial, entry.group, {}, closed);
      all.push_back(entry);
      serials.insert(entry);
      groups.insert(entry);
      if (!closed) open.insert(entry);
    } else if (random() % 2) {
      // The id is read before the exchange takes place, so the new values keep the id of the old
      // record.
      const Entry old = std::exchange(all[place], {entry.group, entry.serial, all[place].id});
      ASSERT_TRUE(Replace(old.id, entry.serial, entry.group, {}, closed));
      serials.replace(old, all[place]);
      groups.replace(old, all[place]);
      // A closed record leaves the key "Open". One that is opened again comes back through the
      // insertion in List::replace().
      if (closed)
        open.erase(old.id);
      else
        open.replace(old, all[place]);
    } else {
      ASSERT_TRUE(D4RecordIDDelete(Article::number, all[place].id));
      for (List *list : {&serials, &groups, &open}) list->erase(all[place].id);
      all.erase(all.begin() + static_cast<std::ptrdiff_t>(place));
    }
    // Comparing reads each entry of three keys, so it is done only at every 500th step.
    if (step % 500 != 0) continue;
    for (const auto &[name, list] : {std::pair("Serial", &serials), {"Group", &groups}, {"Open", &open}}) {
      const auto count = static_cast<std::int32_t>(list->entries.size());
      ASSERT_EQ(D4KeyCount(Article::number, name), count) << name;
      for (std::int32_t n = 1; n <= count; n++) ASSERT_EQ(ReadNth(name, n), TextOf(list->entries[n - 1])) << name;
      EXPECT_EQ(ReadNth(name, count + 1), "");
      EXPECT_EQ(ReadNth(name, 0), "");
    }
  }
}

// When a hold (stores that are committed together) fills an empty index, its entries are written at the end, in sorted
// order. The sort compares only the first bytes of the keys, and the whole keys where these are equal.
TEST_F(Keys, ManyRecordsOfOneHoldStandInOrder) {
  std::mt19937 random(5);
  List open{true, true}, groups{true, false};
  {
    const DiskHold hold;
    for (int i = 0; i < 1000; i++) {
      const std::size_t length = random() % 20;
      Entry entry{std::string(length, 'A'), std::int32_t(random() % 200) - 100, 0};
      // Groups such as AAAB and AAAC share a long beginning and differ only in the last letter, so
      // the first bytes often cannot decide the order. An empty group has no last letter to
      // change.
      if (length > 0) entry.group.back() = static_cast<char>('A' + random() % 3);
      entry.id = Store(entry.serial, entry.group);
      open.insert(entry);
      groups.insert(entry);
    }
  }
  // Reads only after the hold has ended, since the entries are written at its end.
  for (const auto &[name, list] : {std::pair("Open", &open), {"Group", &groups}})
    for (std::int32_t n = 1; n <= 1000; n++) ASSERT_EQ(ReadNth(name, n), TextOf(list->entries[n - 1])) << name;
}

TEST_F(Keys, SearchesFindTheNearestOrTheSame) {
  for (const auto &[serial, group] : {std::pair(1, "B"), {2, "B"}, {3, "D"}, {4, "D"}, {5, "D"}, {9, "F"}})
    Store(serial, group);
  const auto forward = Search::forward, backward = Search::backward;
  struct Case {
    std::int32_t serial;
    const char *group;
    // Number of leading fields that must match, where 0 stands for the whole key. With 1, only the
    // group counts: D is found at 3 going forward and at 5 going backward.
    int fields;
    bool exact;
    Search search;
    // Without a match there is only the position where the entry would stand, kept within 1 to 6:
    // C would come third, and G behind the last entry still gives 6.
    const char *found;
  } const cases[] = {
      {0, "B", 0, false, forward, "1: 1 B "}, {3, "B", 0, false, forward, "3: 3 D "},
      {0, "G", 0, false, forward, "6"},       {4, "D", 0, true, forward, "4: 4 D "},
      {6, "D", 0, true, forward, "6"},        {0, "D", 1, true, forward, "3: 3 D "},
      {0, "C", 1, true, forward, "3"},        {9, "B", 0, false, backward, "2: 2 B "},
      {0, "D", 1, true, backward, "5: 5 D "}, {9, "A", 0, false, backward, "1"},
      {3, "D", 0, true, backward, "3: 3 D "}, {9, "Z", 0, false, backward, "6: 9 F "},
  };
  for (const Case &c : cases)
    EXPECT_EQ(Find("Open", c.serial, c.group, c.fields, c.exact, c.search), c.found) << c.serial << c.group << c.fields;
  EXPECT_EQ(Find("Serial", 9, "", 0, true), "6: 9 F ");
}

TEST_F(Keys, RecordsCanLiveInTheirKeyEvenWhenANodeTakesSeveralSectors) {
  DefineTexts(8);
  std::vector<std::string> texts;
  // 7 and 40 have no common divisor, so i * 7 % 40 takes each value from 0 to 39 once: 40
  // different texts, stored out of order.
  for (int i = 0; i < 40; i++) texts.push_back(std::string(200, static_cast<char>('!' + i * 7 % 40)));
  for (const std::string &text : texts) {
    const Str<200> record(text);
    // Such a record has no id of its own, so storing it returns 0.
    EXPECT_EQ(D4RecordInsert(8, &record), 0);
  }
  reopen();
  std::ranges::sort(texts);
  Str<200> record;
  Recid id;
  for (int i = 0; i < 40; i++) {
    EXPECT_TRUE(D4KeyReadNth(8, "Text", i + 1, &record, &id));
    EXPECT_EQ(record.view(), texts[i]);
    EXPECT_EQ(id, 0);
  }
  // The character 5 comes 20 places after the exclamation mark, so its text is the 21st. The short
  // text sorts just before the full one, and the search forward finds that.
  record = std::string(3, '5');
  EXPECT_EQ(D4RecordSearch(8, "Text", &record, 0, false, Search::forward).position, 21);
  EXPECT_EQ(record.view(), std::string(200, '5'));
  // With no id to go by, the record can only be deleted by its contents, and only once.
  EXPECT_FALSE(D4RecordIDDelete(8, 0));
  EXPECT_TRUE(D4RecordDeleteInKeys(8, &record));
  EXPECT_FALSE(D4RecordDeleteInKeys(8, &record));
  EXPECT_EQ(D4KeyCount(8, "Text"), 39);
}

TEST_F(Keys, AWalkThatLooksAheadStillSeesWhatIsChangedBeforeIt) {
  Store(1, "A");
  const Recid second = Store(2, "B"), third = Store(3, "C");
  EXPECT_EQ(ReadNth("Group", 1), "1 A ");
  // The second entry changes after the first was read, and the third goes after the second was
  // read. Anything read ahead must not hide this.
  Replace(second, 2, "B", "new");
  EXPECT_EQ(ReadNth("Group", 2), "2 B new");
  D4RecordIDDelete(Article::number, third);
  EXPECT_EQ(Read(third), "");
}

TEST_F(Keys, WhatIsLookedForAgainIsWhereItIsNow) {
  const auto find = [] { return Find("Serial", 5, "", 0, true); };
  const Recid id = Store(5, "E");
  EXPECT_EQ(find(), "1: 5 E ");
  DVP *const view = D4LockServerView();
  const Recid before = Store(1, "A");
  EXPECT_EQ(find(), "2: 5 E ");
  // The view was locked before serial 1 was stored, so there serial 5 is still first. Without the
  // view it is second.
  D4SelectView(view);
  EXPECT_EQ(find(), "1: 5 E ");
  D4SelectView(nullptr);
  EXPECT_EQ(find(), "2: 5 E ");
  D4ReleaseServerView(view);
  {
    const DiskHold hold;
    Store(2, "B");
    Replace(id, 5, "F");
    // Inside the hold its own changes already count: serials 1 and 2 stand before 5, and the group
    // is F.
    EXPECT_EQ(find(), "3: 5 F ");
    Store(3, "C", std::string(LargestRowData + 1, 'x')); // refused, which undoes the whole hold
  }
  // The undone hold takes serial 2 away again and brings back group E.
  EXPECT_EQ(find(), "2: 5 E ");
  D4RecordIDDelete(Article::number, before);
  EXPECT_EQ(find(), "1: 5 E ");
  // Serial 5 no longer exists, so the search gives only the position where it would stand.
  Replace(id, 6, "E");
  EXPECT_EQ(find(), "1");
}

} // namespace
