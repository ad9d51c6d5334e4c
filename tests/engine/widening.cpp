// A company's file can still be opened, with all its data, after new fields and keys were added to its registers and
// settings.
#include "engine/filecheck.h"
#include "engine/sample.h"
#include "engine/tape.h"
#include "support/desktop.h"
#include "support/paths.h"

#include "database/engine/firstlayouts.h"
#include "database/engine/storedlayouts.h"
#include "database/engine/widening.h"
#include "definitions/buffers.h"
#include "definitions/languagefile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <random>

namespace {

using testing::IsEmpty;

// ---- adding fields and keys to the descriptions ---------------------------------------------------------------------

void Add(std::vector<FieldDesc> &fields, std::int32_t &size, int kind, FieldDesc field) {
  std::int32_t end = 0;
  for (const FieldDesc &other : fields)
    if (other.kind == kind) end = std::max(end, other.offset + other.storage());
  const int alignment = FieldAlignment(field.type);
  field.offset = (end + alignment - 1) / alignment * alignment;
  field.kind = static_cast<std::int16_t>(kind);
  size = std::max(size, (field.offset + field.storage() + 3) / 4 * 4);
  fields.push_back(field);
}

// AddedInt often fits into unused bytes at the end of the record. The other two make the record larger.
void AddFields(std::vector<FieldDesc> &fields, std::int32_t &size, int kind = 1) {
  Add(fields, size, kind, {"AddedInt", ftInt});
  Add(fields, size, kind, {"AddedSum", ftAmount});
  Add(fields, size, kind, {.name = "AddedText", .type = ftText, .length = 9});
}
// Adds a field in unused bytes between two other fields.
void FillGap(std::vector<FieldDesc> &fields, const std::vector<Gap> &gaps, int kind = 1) {
  const auto gap = std::ranges::find_if(gaps, [](const Gap &gap) { return gap.end - gap.begin >= 2; });
  if (gap == gaps.end()) return;
  fields.push_back(
      {.name = "AddedBetween", .type = ftInt, .offset = gap->begin, .kind = static_cast<std::int16_t>(kind)});
}
void AddFields(std::optional<RowDesc> &rows) {
  for (int kind = 1; rows && kind <= rows->kinds; kind++) {
    if (std::ranges::count(rows->fields, kind, &FieldDesc::kind) == 0) continue;
    FillGap(rows->fields, rows->gaps[kind - 1], kind);
    AddFields(rows->fields, rows->size, kind);
  }
}

KeyDesc KeyOn(const RecordDesc &record, std::string name, std::int16_t slot,
              std::initializer_list<std::string_view> names) {
  KeyDesc key{.name = std::move(name), .slot = slot};
  for (const std::string_view field : names) {
    const FieldDesc &found = *record.find(field);
    const auto length = static_cast<std::int16_t>(found.storage());
    key.segments.push_back(
        {static_cast<std::int16_t>(&found - record.fields.data()), length, found.offset, key.length, found.type});
    key.length += length;
  }
  key.entriesPerNode = static_cast<std::int16_t>(496 / (key.length + 12));
  return key;
}

// Gives the register the layout that it had when its records were not yet stored in their keys.
void MoveOutOfKeys(RecordDesc &record) {
  if (!std::exchange(record.simple, false)) return;
  for (KeyDesc &key : record.keys) {
    key.length = 0;
    for (KeySegment &segment : key.segments) {
      const int alignment = FieldAlignment(segment.type);
      segment.keyOffset = (key.length + alignment - 1) / alignment * alignment;
      key.length = static_cast<std::int16_t>(segment.keyOffset + segment.length);
    }
  }
}

void HoldWholeRecord(const RecordDesc &record, KeyDesc &key) {
  key.length = static_cast<std::int16_t>(record.size);
  key.entriesPerNode = static_cast<std::int16_t>(496 / (key.length + 12));
}

Language Grown(Language language) {
  for (RecordDesc &record : language.records) {
    if (record.size == 0) continue;
    FillGap(record.fields, record.gaps);
    AddFields(record.fields, record.size);
    AddFields(record.rows);
    for (KeyDesc &key : record.keys)
      if (record.simple) HoldWholeRecord(record, key);
  }
  for (BlockDesc &block : language.blocks) {
    if (block.fixed()) AddFields(block.fields, block.size);
    AddFields(block.rows);
    if (block.rows) block.size = block.rows->size;
  }
  RecordDesc &invoices = language.records[5]; // adds a key, changes the fields of one, and removes one
  invoices.keys.push_back(KeyOn(invoices, "Added", 449, {"AddedInt", "SalesMan", "SerNr"}));
  *std::ranges::find(invoices.keys, "CustCode", &KeyDesc::name) =
      KeyOn(invoices, "CustCode", 448, {"CustCode", "InvDate", "SerNr"});
  std::erase_if(invoices.keys, [](const KeyDesc &key) { return key.name == "OrderNr"; });
  return language;
}

// Removes all fields and keys from the description that the layout does not have.
void CutTo(const Layout &layout) {
  const auto cut = [](std::vector<FieldDesc> &fields, const BytesLayout &bytes) {
    std::erase_if(fields, [&](const FieldDesc &field) {
      return field.storage() > 0 &&
             std::ranges::count(bytes.kinds[field.kind - 1], field.offset, &StoredField::offset) == 0;
    });
  };
  const auto cutRows = [&](std::optional<RowDesc> &rows) {
    if (!rows || !layout.rows.size) return;
    cut(rows->fields, layout.rows);
    rows->size = layout.rows.size;
  };
  if (layout.isBlock) {
    BlockDesc block = *FindBlockDesc(layout.number);
    if (block.fixed()) cut(block.fields, layout.fixed);
    cutRows(block.rows);
    block.size = block.fixed() ? layout.fixed.size : layout.rows.size;
    DefineBlock(block);
  } else {
    RecordDesc record = DescribeRecord(layout.number);
    if (!layout.inKeys) MoveOutOfKeys(record);
    cut(record.fields, layout.fixed);
    record.size = layout.fixed.size;
    cutRows(record.rows);
    std::erase_if(record.keys, [&](const KeyDesc &key) {
      return std::ranges::find(layout.keys, key.name, &KeyLayout::name) == layout.keys.end();
    });
    DefineRecord(record);
  }
}

// ---- filling a company and reading it back ----------------------------------------------------------------------------

class Filling {
public:
  void fill(const std::vector<FieldDesc> &fields, int kind, char *data) {
    for (const FieldDesc &field : fields) {
      if (field.kind != kind || IsHandleType(field.type) || field.type == ftSecondName) continue;
      char *const value = data + field.offset;
      if (IsTextType(field.type)) {
        value[0] = static_cast<char>(random_() % (field.length + 1));
        for (int i = 1; i <= value[0]; i++) value[i] = static_cast<char>('A' + random_() % 26);
      } else if (IsAmountType(field.type)) {
        const m4val amount(static_cast<int>(random_() % 1000000));
        std::memcpy(value, &amount, sizeof amount);
      } else {
        value[0] = static_cast<char>(random_() % 100);
      }
    }
  }
  std::string rows(const RowDesc &description) {
    std::string rows;
    for (int row = random_() % 4; row > 0; row--) {
      const int kind = 1 + random_() % description.kinds;
      rows.resize(rows.size() + description.size);
      char *const data = &rows[rows.size() - description.size];
      fill(description.fields, kind, data);
      if (description.kinds > 1) data[0] = static_cast<char>(kind), data[1] = 0;
    }
    return rows;
  }

private:
  std::mt19937 random_{5};
};

constexpr Register accountIndex = 18, customerHistory = 49; // registers whose records are stored only in their keys

void FillCompany() {
  Filling filling;
  const DiskHold hold;
  for (const RecordDesc &record : TheLanguage().records)
    for (int i = 0; i < (record.number == accountIndex ? 100 : 3) && record.size > 0; i++) {
      const RecordBuffer buffer(record.number);
      filling.fill(record.fields, 1, static_cast<char *>(buffer.get()));
      const std::string rows =
          record.rows && record.rowsOffset == record.handleOffset ? filling.rows(*record.rows) : "data";
      if (record.handleOffset >= 0 && i > 0) {
        const Handle handle = M4HandleFrom(rows.data(), static_cast<std::int32_t>(rows.size()));
        std::memcpy(static_cast<char *>(buffer.get()) + record.handleOffset, &handle, sizeof handle);
      }
      D4RecordInsert(record.number, buffer.get());
    }
  for (const BlockDesc &block : TheLanguage().blocks) {
    std::string data = block.fixed() ? std::string(block.size, '\0') : filling.rows(*block.rows);
    if (block.fixed()) filling.fill(block.fields, 1, data.data());
    D4BlockStore(block.number, data.data(), static_cast<std::int32_t>(data.size()));
  }
}

// The whole company: the value of each field, by its place. A place is the register, the key, the position in it and
// the field, such as `5 SerNr 2 CustCode`, or `5 SerNr 2 rows 1 ArtCode` in a row. Empty fields are left out, so new
// fields make no difference.
using Content = std::map<std::string, std::string>;

void Tell(const std::vector<FieldDesc> &fields, int kind, const char *data, const std::string &place,
          Content &content) {
  for (const FieldDesc &field : fields) {
    if (field.kind != kind || IsHandleType(field.type) || field.type == ftSecondName) continue;
    const std::string value(data + field.offset, field.storage());
    const m4val blank = m4val::blank();
    const std::string empty(value.size(), '\0'), none(blank.bytes.begin(), blank.bytes.end());
    if (value != (IsAmountType(field.type) ? none : empty)) // leaves out empty fields, as new ones are
      content[place + ' ' + field.name] = value;
  }
}
void Tell(const std::optional<RowDesc> &rows, std::string_view data, const std::string &place, Content &content) {
  if (!rows) return void(content[place] = data);
  content[place] = std::to_string(data.size() / rows->size) + " rows";
  EXPECT_EQ(data.size() % rows->size, 0u) << place;
  for (std::size_t row = 0; row < data.size() / rows->size; row++) {
    const char *const begin = data.data() + row * rows->size;
    Tell(rows->fields, rows->kindOf(begin), begin, place + ' ' + std::to_string(row), content);
  }
}

void Tell(const RecordDesc &record, const char *data, const std::string &place, Content &content) {
  Tell(record.fields, 1, data, place, content);
  if (record.handleOffset < 0) return;
  Handle handle;
  std::memcpy(&handle, data + record.handleOffset, sizeof handle);
  const std::span<const char> bytes = HandleItems<const char>(handle);
  Tell(record.handleOffset == record.rowsOffset ? record.rows : std::nullopt, {bytes.data(), bytes.size()},
       place + " rows", content);
}

Content ReadCompany() {
  Content content;
  for (const RecordDesc &record : TheLanguage().records)
    for (const KeyDesc &key : record.keys) {
      if (record.number == 5 && !key.main && key.name != "InvDate") continue; // Grown() changes other keys of invoices
      const std::int32_t count = D4KeyCount(record.number, key.name);
      for (std::int32_t n = 1; n <= count; n++) {
        const RecordBuffer buffer(record.number);
        D4KeyReadNth(record.number, key.name, n, buffer.get());
        Tell(record, static_cast<const char *>(buffer.get()),
             std::to_string(record.number) + ' ' + key.name + ' ' + std::to_string(n), content);
      }
    }
  for (const BlockDesc &block : TheLanguage().blocks) {
    std::string data(D4BlockSize(block.number), '\0');
    D4BlockRead(block.number, data.data(), static_cast<std::int32_t>(data.size()));
    const std::string place = "block " + std::to_string(block.number);
    if (block.fixed())
      Tell(block.fields, 1, data.data(), place, content);
    else
      Tell(block.rows, data, place, content);
  }
  return content;
}

std::vector<std::string> Differences(const Content &expected, const Content &found) {
  std::vector<std::string> places;
  for (const auto &[place, value] : expected)
    if (!found.contains(place) || found.at(place) != value) places.push_back(place);
  for (const auto &[place, value] : found)
    if (!expected.contains(place)) places.push_back(place);
  if (places.size() > 5) places.resize(5);
  return places;
}

// ---- the company ----------------------------------------------------------------------------------------------------

class OlderCompany : public testing::Test {
protected:
  OlderCompany() {
    static const std::string problem = LoadDefinitions(FindLanguageFile(BuiltFile("")));
    EXPECT_EQ(problem, "");
    static const Language today = TheLanguage();
    before_ = today;
    UseLanguage(today);
  }
  ~OlderCompany() override {
    D4CloseDatabase();
    UseLanguage(before_);
  }

  int follow() {
    return D4FollowDescriptions([](auto...) { return true; });
  }
  int open(const std::filesystem::path &file) {
    const int result = D4OpenDatabase(file);
    return result == 0 ? follow() : result;
  }
  std::string content() const { return desktop.folder.read("test.odb"); }

  static std::vector<std::string> faults(const std::string &content) {
    std::map<std::string, int> lengths;
    for (const RecordDesc &record : TheLanguage().records)
      for (const KeyDesc &key : record.keys) lengths[record.name + ':' + key.name] = key.length;
    lengths.emplace("InvoiceVc:OrderNr", 8); // the removed key stays in the file, without entries
    return CheckFile(content, lengths).faults;
  }

  Language before_;
  TestDesktop desktop;
  Tape disk;
  const std::filesystem::path file = desktop.folder / "test.odb";
};

TEST_F(OlderCompany, HasEverythingAfterFieldsWereAddedEverywhereAlsoWhenItsOpeningIsKilledAnywhere) {
  Language older = before_;
  for (RecordDesc &record : older.records)
    if (record.number != customerHistory) MoveOutOfKeys(record);
  UseLanguage(older);
  ASSERT_EQ(D4CreateDatabase(file), 0);
  ASSERT_EQ(follow(), 0);
  FillCompany();
  const Content expected = ReadCompany();
  D4CloseDatabase();
  const std::string before = content();

  UseLanguage(Grown(before_));
  widenedInHold = 30000;
  disk.entries.clear();
  ASSERT_EQ(open(file), 0);
  EXPECT_THAT(Differences(expected, ReadCompany()), IsEmpty());
  EXPECT_EQ(D4KeyCount(5, "Added"), 3);
  EXPECT_EQ(D4KeyCount(5, "CustCode"), 3);
  D4CloseDatabase();
  EXPECT_THAT(faults(content()), IsEmpty());
  const std::vector<Tape::Entry> entries = std::exchange(disk.entries, {});
  EXPECT_GT(entries.size(), 100u);

  ASSERT_EQ(open(file), 0);
  EXPECT_THAT(disk.entries, IsEmpty()) << "once is enough";
  D4CloseDatabase();

  PullThePlugEverywhere(entries, before, [&](std::size_t entry, const std::string &stopped) {
    std::filesystem::remove(desktop.folder / "stopped.odb");
    desktop.folder.write("stopped.odb", stopped);
    ASSERT_EQ(open(desktop.folder / "stopped.odb"), 0);
    EXPECT_THAT(Differences(expected, ReadCompany()), IsEmpty()) << "stopped behind entry " << entry;
    EXPECT_EQ(D4KeyCount(5, "Added"), 3);
    D4CloseDatabase();
    if (entry % 8 == 0) {
      EXPECT_THAT(faults(desktop.folder.read("stopped.odb")), IsEmpty());
    }
  });
  widenedInHold = 4 << 20;
}

// Older files do not contain the layouts of their records. They can still be opened, whatever fields were added since.
TEST_F(OlderCompany, OpensWithoutLayoutsOfItsOwn) {
  for (const StoredLayout &first : StoredLayouts::first().all) {
    const Layout now = first.layout.isBlock ? LayoutOf(*FindBlockDesc(first.layout.number))
                                            : LayoutOf(DescribeRecord(first.layout.number));
    EXPECT_TRUE(HasPlacesOf(now, first.layout)) << first.layout.name;
    EXPECT_EQ(ReadLayout(LayoutText(now)), now);
  }
  UseLanguage(before_);
  for (const StoredLayout &first : StoredLayouts::first().all) CutTo(first.layout);
  ASSERT_EQ(D4CreateDatabase(file), 0);
  FillCompany();
  const Content expected = ReadCompany();
  EXPECT_EQ(D4BlockSize(LayoutsBlock), 0);
  UseLanguage(before_);
  ASSERT_EQ(open(file), 0);
  Content found = ReadCompany();
  std::erase_if(found, [&](const auto &value) { // leaves out what is listed only by keys that the old file lacks
    const std::string &place = value.first, key = place.substr(0, place.find(' ', place.find(' ') + 1) + 1);
    const auto first = expected.lower_bound(key);
    return first == expected.end() || !first->first.starts_with(key);
  });
  EXPECT_THAT(Differences(expected, found), IsEmpty());
  EXPECT_EQ(D4KeyCount(8, "OKFlag"), 3);
}

// Older programs left random bytes in the gaps between fields. Where a new field uses such a gap, its bytes are
// cleared.
TEST(Widening, EmptiesGapsThatHaveBecomeFields) {
  const Layout before = *ReadLayout("register 5 InvoiceVc 12:t2nh 8:t2n"),
               now = *ReadLayout("register 5 InvoiceVc 12:t2inh 8:t2in");
  EXPECT_TRUE(HasPlacesOf(now, before));
  EXPECT_FALSE(HasPlacesOf(before, now)) << "the field would be lost";
  const std::vector<std::uint8_t> stored = {1, 65, 9, 9, 7, 0, 0, 0, 0, 0, 0, 0, 8, 0, 0, 0, 1, 66, 9, 9, 5, 0, 0, 0};
  EXPECT_THAT(Widened(stored, before, now), testing::ElementsAre(1, 65, 0, 0, 7, 0, 0, 0, 0, 0, 0, 0, 8, 0, 0, 0, //
                                                                 1, 66, 0, 0, 5, 0, 0, 0));
}

TEST_F(OlderCompany, HasItsKeysInTheOrderOfTheLanguage) {
  ASSERT_EQ(D4CreateDatabase(file), 0);
  ASSERT_EQ(follow(), 0);
  FillCompany();
  const Content expected = ReadCompany();
  D4CloseDatabase();
  Language language = before_;
  std::ranges::reverse(language.characters.order);
  UseLanguage(language);
  ASSERT_EQ(open(file), 0);
  for (const RecordDesc &record : language.records)
    for (const KeyDesc &key : record.keys)
      for (std::int32_t n = 1; n <= D4KeyCount(record.number, key.name); n++) {
        const RecordBuffer buffer(record.number);
        D4KeyReadNth(record.number, key.name, n, buffer.get());
        const Found found = D4KeySearch(record.number, key.name, buffer.get(), 0, true, Search::forward);
        EXPECT_NE(found.id, NoRecord) << record.name << key.name;
      }
  D4CloseDatabase();
  UseLanguage(before_);
  ASSERT_EQ(open(file), 0);
  EXPECT_THAT(Differences(expected, ReadCompany()), IsEmpty());
}

// A record that is stored only in its keys is on the disk when its hold (committed together or not at all) ends, even
// if the keys were empty before. When a key is added later, the other keys still have the record only once.
TEST_F(OlderCompany, HasEachRecordThatLivesInItsKeysOnce) {
  ASSERT_EQ(D4CreateDatabase(file), 0);
  ASSERT_EQ(follow(), 0);
  const RecordBuffer entry(customerHistory);
  D4RecordInsert(customerHistory, entry.get());
  ASSERT_TRUE(D4RecordDeleteInKeys(customerHistory, entry.get()));
  D4RecordInsert(customerHistory, entry.get()); // into keys that are empty again
  const std::string stopped = content();
  D4CloseDatabase();
  desktop.folder.write("stopped.odb", stopped);

  Language language = before_;
  std::vector<KeyDesc> &keys = language.records[customerHistory].keys;
  keys.push_back(keys.back());
  keys.back().name = "Added";
  UseLanguage(language);
  ASSERT_EQ(open(desktop.folder / "stopped.odb"), 0);
  for (const KeyDesc &key : DescribeRecord(customerHistory).keys)
    EXPECT_EQ(D4KeyCount(customerHistory, key.name), 1) << key.name;
  D4CloseDatabase();
}

// An invoice with as many rows as the limit allows keeps them all when new fields make the rows larger, and can still
// be updated. A new invoice of that size is refused.
TEST_F(OlderCompany, KeepsRowsThatGrowPastTheirLimit) {
  ASSERT_EQ(D4CreateDatabase(file), 0);
  ASSERT_EQ(follow(), 0);
  const auto rowsOf = [](const RecordBuffer &buffer) -> Handle & {
    return *reinterpret_cast<Handle *>(static_cast<char *>(buffer.get()) + DescribeRecord(5).rowsOffset);
  };
  const int rows = LargestRowData / DescribeRecord(5).rows->size;
  Recid id;
  {
    const RecordBuffer invoice(5);
    rowsOf(invoice) = M4NewHandle(rows * DescribeRecord(5).rows->size);
    id = D4RecordInsert(5, invoice.get());
  }
  D4CloseDatabase();
  UseLanguage(Grown(before_));
  ASSERT_EQ(open(file), 0);
  const RecordBuffer invoice(5);
  EXPECT_TRUE(D4RecordReadRecid(5, id, invoice.get()));
  EXPECT_EQ(MatRowCount(5, invoice.get()), rows);
  EXPECT_TRUE(RecordIDUpdate(5, id, invoice.get()));
  EXPECT_EQ(D4RecordInsert(5, invoice.get()), NoRecord);
  const OwnedHandle image(D4RecordImage(5, invoice.get())); // as the recovery of a damaged company reads it
  const RecordBuffer saved(5);
  D4RecordUnpack(5, saved.get(), M4HandleData(image.get()), M4GetHandleSize(image.get()));
  EXPECT_EQ(MatRowCount(5, saved.get()), rows);
  EXPECT_NE(D4WidenedInsert(5, saved.get()), NoRecord) << "as a restore stores it";
}

TEST_F(OlderCompany, IsLeftAloneWhenItHasWhatTheProgramLacks) {
  ASSERT_EQ(D4CreateDatabase(file), 0);
  ASSERT_EQ(follow(), 0);
  FillCompany();
  UseLanguage(Grown(before_));
  ASSERT_EQ(open(file), 0);
  D4CloseDatabase();
  const std::string newer = content();
  const auto isRefused = [&](const std::function<void(Language &)> &change, bool grown = true) {
    Language language = grown ? Grown(before_) : before_;
    change(language);
    UseLanguage(language);
    disk.entries.clear();
    const int result = open(file);
    D4CloseDatabase();
    return result == OtherVersion && disk.entries.empty() && content() == newer;
  };
  EXPECT_TRUE(isRefused([](Language &) {}, false)) << "an older program";
  EXPECT_TRUE(isRefused([](Language &language) { language.records[2].fields[3].offset += 2; }))
      << "a field lies elsewhere";
  EXPECT_TRUE(isRefused([](Language &language) { language.records[5].rows->fields.pop_back(); })) << "a row lacks one";
  EXPECT_TRUE(isRefused([](Language &language) { language.records[3] = {}; })) << "nobody knows the items";
  EXPECT_TRUE(isRefused([](Language &language) { std::erase_if(language.blocks, &BlockDesc::fixed); }));
  UseLanguage(Grown(before_));
  ASSERT_EQ(open(file), 0);
  D4BlockStore(LayoutsBlock, "register 5 what", 15);
  D4CloseDatabase();
  EXPECT_EQ(open(file), OtherVersion);
}

TEST_F(OlderCompany, IsRecoveredWithItsOldVersions) {
  ASSERT_EQ(D4CreateDatabase(file), 0);
  ASSERT_EQ(follow(), 0);
  FillCompany();
  const auto versions = [] {
    std::map<std::int32_t, Content> found; // by seqnr
    D4RawRecover([](BlockNumber, bool isBlock) { return !isBlock; },
                 [&](const StoredVersion &version) {
                   const RecordDesc &record = DescribeRecord(version.number);
                   const RecordBuffer buffer(version.number);
                   D4RecordUnpack(version.number, buffer.get(), version.data, version.length);
                   Tell(record, static_cast<const char *>(buffer.get()), "", found[version.seqnr]);
                 },
                 [](auto...) { return true; });
    return found;
  };
  const auto before = versions();
  D4CloseDatabase();
  UseLanguage(Grown(before_));
  ASSERT_EQ(open(file), 0);
  const auto after = versions();
  int old = 0;
  for (const auto &[seqnr, content] : before) {
    if (!after.contains(seqnr)) continue; // overwritten since
    old++;
    EXPECT_THAT(Differences(content, after.at(seqnr)), IsEmpty()) << seqnr;
  }
  EXPECT_GT(old, 200);
  EXPECT_GT(after.size(), before.size() + 200);
}

} // namespace
