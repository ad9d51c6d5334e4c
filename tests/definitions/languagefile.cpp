/*
 * Checks the file that holds a language with its records, windows, menus and texts. A small
 * language is written and then compared byte by byte, read back and written again, or damaged on
 * purpose. The reader has to refuse a broken file or return a language that can be used, and a
 * failed load must leave the previous language in place. `Use` is the judge of that, as it goes
 * through the definitions the way the program would. The file delivered with the program gets the
 * same treatment and must also load quickly.
 */
#include "definitions/languagefile.h"
#include "definitions/buffers.h"
#include "definitions/languagewriter.h"
#include "definitions/smalllanguage.h"
#include "definitions/valuelists.h"
#include "support/folder.h"
#include "support/fuzz.h"
#include "support/paths.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <ctime>
#include <limits>

using namespace small;
using testing::HasSubstr;

namespace {

// A problem fails the test but does not stop it, so the caller then works with whatever the writer
// returned.
std::string Written(const Language &language, bool inStretches = false) {
  std::string problem;
  const std::string file = WriteLanguageFile(language, problem, inStretches);
  EXPECT_EQ(problem, "");
  return file;
}

// One of the 36 sections of a language file, counted from 1 as in docs/language-file.md.
std::string Section(std::string_view file, int wanted) {
  // Each section starts with its size in four bytes, which do not count themselves, so the next
  // one begins 4 + size further on. There is no check for the end: `wanted` must be a section that
  // exists.
  for (int section = 1;; section++) {
    std::uint32_t size;
    std::memcpy(&size, file.data(), 4);
    if (section == wanted) return std::string(file.substr(4, size));
    file.remove_prefix(4 + size);
  }
}

// Copies the bytes, since a number may stand at an address that is not aligned for its type. The
// caller has to keep `position` within the text.
template <class T> T At(const std::string &bytes, int position) {
  T value;
  std::memcpy(&value, bytes.data() + position, sizeof value);
  return value;
}

// Uses a language as the program does, so that a fault in it shows up.
void Use(const Language &language) {
  UseLanguage(language);
  // Includes number 0 and those without a description, which must not cause a crash either.
  for (Register number = 0; number <= LastRegister; number++) {
    const RecordDesc &record = DescribeRecord(number);
    Handle buffer;
    void *data = NewRecordBuffer(number, buffer);
    for (const FieldDesc &field : record.fields) {
      // The same text goes into fields of every type. An offset outside the record then writes
      // beyond the buffer, which a sanitizer reports.
      F3Set(number, data, field.name, "17");
      F3Get(number, data, field.name);
    }
    // Building the string reads all bytes of the segment, so one that reaches outside the record
    // is noticed.
    for (const KeyDesc &key : record.keys)
      for (const KeySegment &segment : key.segments)
        std::string(static_cast<char *>(data) + segment.offset, segment.length);
    if (MatRowSize(number) > 0) {
      // The row is filled with ones instead of zeros, so its fields start with values nobody
      // prepared.
      std::string row(MatRowSize(number), '\1');
      for (const FieldDesc &field : record.rows->fields) RowF3Set(number, row.data(), field.name, "17");
      MatRowPut(number, data, 2, row.data());
    }
    DisposeRecordBuffer(number, buffer);
  }
  // Starts below the first list and goes past the last, as a damaged field may name a list that
  // does not exist.
  for (int list = -2; list < 10; list++) ValueListCode(list, "Green");
  for (const char *name : {"while", "ItemVc", "Balance", "and", "unheard of"}) SymbolValue(name);
  for (const Builtin &builtin : Symbols().builtins) Symbols().nameOf(builtin.arguments);
  FindClassName(12);
}

} // namespace

TEST(LanguageFile, HoldsEverythingInItsPlace) {
  const std::string file = Written(SmallLanguage());

  // The file has to match its format byte by byte (docs/language-file.md).
  EXPECT_EQ(Section(file, 1), std::string("\xA1\x0C\0\0", 4));
  EXPECT_EQ(Section(file, 2), std::string("\x09\0\0\0\1\0\2\0\1\0\1\0\1\0\1\0\2\0\2\0\1\0\1\0\0\0\2\0\2\0\xE4\4", 32));
  EXPECT_EQ(Section(file, 10).substr(0, 20), std::string("\x14\0\x14\0\x73\0\x15\0\0\0\x09Item list", 20));
  EXPECT_EQ(Section(file, 13), std::string("\x0C\0\0\0\x14\0\x73\0\x15\0\0\0", 12));
  // The records stand in the order of their numbers, 156 bytes each, so number 3 begins at 3 *
  // 156.
  const std::string records = Section(file, 17), item = records.substr(3 * 156, 156),
                    order = records.substr(10 * 156, 156);
  EXPECT_EQ(records.size(), 157u * 156);
  EXPECT_EQ(At<std::int32_t>(records, 8), -1); // number 0 is no register
  // These are the sizes of the fields, 80 bytes in all.
  EXPECT_EQ(At<std::int32_t>(item, 0), 12 + 20 + 2 + 2 + 16 + 6 + 6 + 14 + 2);
  EXPECT_EQ(At<std::int32_t>(item, 12), -1);     // no rows
  EXPECT_EQ(At<std::int16_t>(item, 20), 1);      // last key
  EXPECT_EQ(item.substr(30, 7), "\6ItemVc");     // name
  EXPECT_EQ(item.substr(30 + 84, 6), "\5item1"); // section of text backups
  // Offset 8 of a record tells where its fields begin in section 18, and offset 12 where its rows
  // begin in section 19. -1 means that there are none.
  const std::string fields = Section(file, 18).substr(At<std::int32_t>(item, 8));
  EXPECT_EQ(fields.substr(0, 20), std::string("\x14\0\x1B\0\0\0\0\0\x0A\0\0\0\4Code\0\0\0", 20));
  // The place of the keys is counted from the first field of the record, not from the start of the
  // section.
  const std::string key = fields.substr(At<std::int32_t>(item, 16));
  // An entry begins with its own size: 0x1C is 28, and the first segment of the key follows at 28.
  EXPECT_EQ(key.substr(0, 28), std::string("\x1C\0\2\0\xF8\1\0\0\1\0\x0C\0\x14\0\1\0\0\0\1\0\4Code\0\0\0", 28));
  EXPECT_EQ(key.substr(28, 16), std::string("\0\0\x0C\0\0\0\0\0\0\0\0\0\x1B\0\0\0", 16));
  const std::string rows = Section(file, 19).substr(At<std::int32_t>(order, 12));
  EXPECT_EQ(rows.substr(0, 20), std::string("\x14\0\5\0\x20\0\0\0\2\0\x08OrderRow\0", 20));
  EXPECT_EQ(rows.substr(20, 20), std::string("\x14\0\1\0\0\0\0\0\x0A\0\0\0\0\0\4Kind\0", 20));
  const std::string windows = Section(file, 26);
  // Each link is the distance from itself to the next one: 0 + 124 leads to 124, and 124 + 204
  // leads to 328, where -1 ends the chain.
  EXPECT_EQ(At<std::int32_t>(windows, 0), 4 + 120);
  EXPECT_EQ(At<std::int32_t>(windows, 124), 4 + 120 + 80);
  EXPECT_EQ(At<std::int32_t>(windows, 328), -1);

  // Reading the file and writing it again gives the same bytes.
  Language read;
  ASSERT_EQ(ReadLanguageFile(file, read), "");
  EXPECT_EQ(Written(read), file);
  // The comparison above would not notice something that the reader and the writer both leave out,
  // so single values are checked as well.
  EXPECT_EQ(read.exports[0].number, 3);
  EXPECT_EQ(read.menus[0].items[1].text, "(-");
  EXPECT_EQ(read.valueLists[1].values[2].code, 9);
  EXPECT_EQ(read.records[items].signOffset, read.records[items].find("Sign")->offset);
  EXPECT_TRUE(read.records[orders].keys[0].automaticNumber);
  EXPECT_FALSE(read.blocks[1].fixed());
  EXPECT_EQ(read.windows[700].texts.size(), 9u);
}

TEST(LanguageFile, KeepsWindowsInsideStretchesForMachinesThatNeedIt) {
  Language language = SmallLanguage();
  for (const int windowClass : {20, 21, 22}) {
    language.windows[windowClass] = language.windows[12];
    // The class inside a window has to agree with its place in the list, or the writer refuses the
    // language.
    language.windows[windowClass].windowClass = static_cast<std::int16_t>(windowClass);
    // The many texts make each window so large that the three cannot share one stretch of 65536
    // bytes.
    language.windows[windowClass].texts.resize(2000, {.text = "Some text"});
  }
  const std::string file = Written(language, true), windows = Section(file, 26);
  int position = 0;
  // Follows the chain of links. At the last one, -1 is added to the position, but the condition
  // ends the loop before it is used.
  for (int link = 0; link != -1; position += link) {
    link = At<std::int32_t>(windows, position);
    const int end = link == -1 ? static_cast<int>(windows.size()) : position + 4 + 112;
    // `end` is the first byte behind the link and the 112 bytes after it, hence the - 1. A window
    // at 65530 would end at 65645, in stretches 0 and 1, and fail.
    EXPECT_EQ(position / 65536, (end - 1) / 65536);
  }
  // The second large window was moved to the start of the next stretch, which leaves a gap behind
  // the first.
  EXPECT_EQ(At<std::int16_t>(windows, 65536 + 4 + 110), 21);
  Language read;
  EXPECT_EQ(ReadLanguageFile(file, read), "");
  EXPECT_EQ(read.windows[700].texts[8].text, "Some text");
}

TEST(LanguageFile, TheWriterRefusesWhatDoesNotFit) {
  // Each change is made to a fresh, sound language, so the message can only come from that change.
  // Nothing may be written when there is a problem.
  const auto refused = [](auto change) {
    Language language = SmallLanguage();
    change(language);
    std::string problem;
    EXPECT_EQ(WriteLanguageFile(language, problem), "");
    return problem;
  };
  EXPECT_THAT(refused([](Language &l) { l.modules[0].name = std::string(41, 'n'); }), HasSubstr("too long"));
  EXPECT_THAT(refused([](Language &l) { l.blocks[0].name = std::string(21, 'n'); }), HasSubstr("too long"));
  // The length of a text is kept in one byte, so 255 is the most it can have.
  EXPECT_THAT(refused([](Language &l) { l.texts[0].text = std::string(256, 'n'); }), HasSubstr("too long"));
  EXPECT_THAT(refused([](Language &l) { l.texts.push_back({1, "one again"}); }), HasSubstr("do not rise"));
  // Swapping leaves both windows sound in themselves, but at the place of the other's class.
  EXPECT_THAT(refused([](Language &l) { std::swap(l.windows[12], l.windows[13]); }), HasSubstr("another class"));
  EXPECT_THAT(refused([](Language &l) { l.windows[12].fields = {{.offset = 0, .type = ftAmount}}; }),
              HasSubstr("outside its record"));
  // The fields need 80 bytes, so with 40 some of them lie outside.
  EXPECT_THAT(refused([](Language &l) { l.records[items].size = 40; }), HasSubstr("outside its record"));
  EXPECT_THAT(refused([](Language &l) { l.records[items].keys[1].slot = 2; }), HasSubstr("place of another key"));
}

TEST(LanguageFile, OnlyAWholeOneIsLoaded) {
  const std::string file = Written(SmallLanguage());
  TestFolder folder;
  EXPECT_TRUE(FindLanguageFile(folder.path()).empty());
  EXPECT_EQ(LoadDefinitions(FindLanguageFile(folder.path())), "No language file available");
  folder.write("LOENG.WIN", file);
  EXPECT_EQ(LoadDefinitions(FindLanguageFile(folder.path())), "");
  EXPECT_EQ(GetLangText(10004), "Blue");

  // One byte is missing, and that has to be enough to refuse the file. The loader does not go on
  // to the sound LOENG.WIN, but reports the damage.
  folder.write("MOENG.WIN", file.substr(0, file.size() - 1)); // this name is tried first
  EXPECT_EQ(LoadDefinitions(FindLanguageFile(folder.path())),
            "The language file MOENG.WIN is damaged: it ends too early");
  folder.write("MOSWE.WIN", "");
  EXPECT_NE(LoadDefinitions(FindLanguageFile(folder.path())), "");
  // So a file must be read completely before it replaces the language in use.
  EXPECT_EQ(GetLangText(10004), "Blue"); // the previous language stays in use
}

// The language file that is delivered with the program.
TEST(LanguageFile, TheBuiltOneIsSoundAndLoadsAtOnce) {
  std::clock_t best = std::numeric_limits<std::clock_t>::max(); // processor time: other programs may be running
  // The best of five counts, as a single run can be slowed down by chance. The limit below is a
  // fiftieth of a second.
  for (int i = 0; i < 5; i++) {
    const std::clock_t begin = std::clock();
    ASSERT_EQ(LoadDefinitions(BuiltFile("LOENG.WIN")), "");
    best = std::min(best, std::clock() - begin);
  }
#ifndef __SANITIZE_ADDRESS__ // as it slows down the allocation of memory
  EXPECT_LT(best, CLOCKS_PER_SEC / 50);
#endif
  // `Use` puts its argument in use, which replaces the current language. Without the copy it would
  // be reading from the very object that is being replaced.
  Use(Language(TheLanguage()));
  UseLanguage({});
}

// A damaged file is refused, or it can be used without a crash.
TEST(LanguageFile, DamageIsFoundOrDoesNoHarm) {
  const std::string file = Written(SmallLanguage());
  Language read;
  // The steps grow with the size, single bytes at first and about 2 percent later, so that the
  // first sections are cut at nearly every place without the test taking too long.
  for (std::size_t size = 0; size < file.size(); size += 1 + size / 50)
    EXPECT_NE(ReadLanguageFile(file.substr(0, size), read), "");

  int harmless = 0, found = 0;
  for (Fuzz fuzz; fuzz.goesOn();) {
    std::string damaged = file;
    // One to three bytes are changed. A third of them become 0 or 0xFF, which turn sizes, offsets
    // and counts into extreme values that random bytes seldom give.
    for (std::size_t changes = 1 + fuzz.below(3); changes > 0; changes--)
      damaged[fuzz.below(damaged.size())] = fuzz.below(3) ? fuzz.character() : fuzz.below(2) ? '\0' : '\xFF';
    if (ReadLanguageFile(damaged, read) == "")
      Use(read), harmless++;
    else
      found++;
  }
  // If one of the counts stayed at zero, the changes would have tested only one of the two
  // outcomes.
  EXPECT_GT(found, 0);
  EXPECT_GT(harmless, 0);
  UseLanguage({});
}
