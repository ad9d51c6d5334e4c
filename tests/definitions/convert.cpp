/*
 * Checks how a record and its rows are turned in place between the byte order and characters of
 * this machine and the foreign ones. The fixture describes a small record to the program, and the
 * conversion finds the fields through that description alone. One test goes over and back and
 * compares all bytes; the other gives the conversion a record without real rows and with a damaged
 * text.
 */
#include "definitions/convert.h"

#include "core/characters.h"
#include "core/date.h"
#include "core/handle.h"
#include "core/m4val.h"
#include "definitions/language.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// The description in `SetUp` takes its offsets from this struct. `spare` is not described there,
// so the conversion has to leave it alone.
struct Sample {
  std::int32_t number;
  tLongDate date;
  std::int16_t kind;
  m4val amount;
  Str<5> name;
  std::int16_t spare = 0;
  Handle rows;
};
// A row of kind 1 has a text behind its kind, one of kind 2 a number.
struct Row {
  std::int16_t kind;
  char data[6];
};

class Conversion : public testing::Test {
protected:
  void SetUp() override {
    RowDesc rows{.name = "Rows", .size = sizeof(Row), .kinds = 2};
    // The last number is the kind of row a field belongs to. "Kind" is listed for both, as it
    // stands first in either.
    rows.fields = {{"Kind", ftInt, 0, 0, 0, 1},
                   {"Text", ftText, 2, 5, 0, 1},
                   {"Kind", ftInt, 0, 0, 0, 2},
                   {"Number", ftNumber, 4, 0, 0, 2}};
    RecordDesc record{.number = 1, .name = "Sample", .variable = "SampleVc", .size = sizeof(Sample)};
    record.fields = {{"Number", ftNumber, offsetof(Sample, number)}, {"Date", ftDate, offsetof(Sample, date)},
                     {"Kind", ftInt, offsetof(Sample, kind)},        {"Amount", ftAmount, offsetof(Sample, amount)},
                     {"Name", ftText, offsetof(Sample, name), 5},    {"Rows", ftRows, offsetof(Sample, rows)}};
    record.rowsOffset = record.handleOffset = offsetof(Sample, rows);
    record.rows = rows;
    DefineRecord(record);
    characters = {};
    // Swapping two entries in each direction keeps the tables one to one, so a converted text can
    // come back: 0xC4 becomes 0x80, and 0x80 becomes 0xC4.
    std::swap(characters.toForeign[0xC4], characters.toForeign[0x80]);
    std::swap(characters.fromForeign[0xC4], characters.fromForeign[0x80]);
  }
  void TearDown() override { UseLanguage({}); }
};

TEST_F(Conversion, TurnsNumbersAndTextsAndComesBack) {
  Sample record{.number = 0x01020304, .date = {5, 3, 2005}, .kind = 258, .amount = 7, .name = "\xC4hm", .rows = {}};
  const Row rows[] = {{1, {2, '\xC4', 'x', 0, 0, 0}}, {2, {0, 0, 1, 0, 0, 0}}};
  const OwnedHandle owned(M4HandleFrom(rows, sizeof rows));
  record.rows = owned.get();
  // Copied after the handle is set, since the comparison at the end covers the handle too.
  const Sample before = record;

  ConvertRecordByteOrder(1, &record, Way::toForeign);
  EXPECT_EQ(record.number, 0x04030201);
  EXPECT_EQ(record.date.day, 5 << 8);
  // 258 is 0x0102, and turned 0x0201, which is 513. The amount below keeps its bytes, and a text
  // changes only its characters, not its length.
  EXPECT_EQ(record.kind, 513);
  EXPECT_EQ(record.amount, m4val(7));
  EXPECT_EQ(record.name, "\x80hm");
  // The kind decides which fields a row has, so it must be looked at in this machine's order:
  // before turning on the way out, after it on the way back. Read as 256 it would match no kind.
  const Row foreign[] = {{256, {2, '\x80', 'x', 0, 0, 0}}, {512, {0, 0, 0, 0, 0, 1}}};
  EXPECT_EQ(0, std::memcmp(M4HandleData(record.rows), foreign, sizeof foreign));

  ConvertRecordByteOrder(1, &record, Way::fromForeign);
  EXPECT_EQ(0, std::memcmp(&record, &before, sizeof record));
  EXPECT_EQ(0, std::memcmp(M4HandleData(record.rows), rows, sizeof rows));
}

TEST_F(Conversion, GoesWithoutRowsAndCutsDamagedTexts) {
  Sample record{};
  // This value marks rows that are not there. It must not be followed as a handle, and must still
  // be there afterwards.
  record.rows = DetachedRows;
  const std::uint8_t damaged[] = {250, 'a', 'b', 'c', 'd', 'e'};
  // Copied as bytes, because assigning a text would set a proper length. The length 250 is more
  // than the 5 characters there is room for and has to be cut before the text is converted.
  std::memcpy(&record.name, damaged, sizeof damaged);
  ConvertRecordByteOrder(1, &record, Way::fromForeign);
  EXPECT_EQ(record.rows, DetachedRows);
  EXPECT_EQ(record.name, "abcde");
  EXPECT_EQ(reinterpret_cast<std::uint8_t *>(&record.name)[0], 5);
}

} // namespace
