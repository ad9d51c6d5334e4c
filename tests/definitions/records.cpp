// Reads and changes records in memory and their rows by the descriptions of their fields.
#include "core/m4val.h"
#include "definitions/buffers.h"
#include "definitions/smalllanguage.h"

#include <gtest/gtest.h>

#include <numeric>

using namespace small;

namespace {

// Tests access to records and their rows through the field descriptions of the small language. The
// fixture makes an empty item and an empty order for each test, the tests change them by field
// name or row number, and TearDown frees them and compares the number of handles in use with the
// number at the start. A test that loses memory therefore fails even if its own checks pass. The
// last test does without the fixture and works on a bare handle array.
class Records : public testing::Test {
protected:
  void SetUp() override {
    // The language has to be set first, since the buffers are made from its descriptions.
    UseLanguage(SmallLanguage());
    item = NewRecordBuffer(items, itemBuffer);
    order = NewRecordBuffer(orders, orderBuffer);
  }
  void TearDown() override {
    // Frees the buffers while the language still describes their types, and counts the handles
    // after that.
    DisposeRecordBuffer(items, itemBuffer);
    DisposeRecordBuffer(orders, orderBuffer);
    EXPECT_EQ(M4HandlesInUse(), before);
    UseLanguage({});
  }

  // A row of kind 2 with that text.
  static std::string TextRow(std::string_view text) {
    std::string row(MatRowSize(orders), '\0');
    // The first byte is the kind of the row. It must be set before RowF3Set, which finds fields by
    // that kind.
    row[0] = 2;
    RowF3Set(orders, row.data(), "Text", text);
    return row;
  }
  std::string texts() const {
    std::string all, row(MatRowSize(orders), '\0');
    // MatRowGet returns false after the last row. A row without text still adds its comma, so gaps
    // can be seen in the result.
    for (int i = 0; MatRowGet(orders, order, i, row.data()); i++)
      all += RowF3Get(orders, row.data(), "Text").str() + ",";
    return all;
  }

  // Set when the fixture is constructed, so it does not include the buffers that SetUp makes.
  std::size_t before = M4HandlesInUse();
  Handle itemBuffer, orderBuffer;
  void *item, *order;
};

} // namespace

TEST_F(Records, FieldsAreReachedByName) {
  F3Set(items, item, "Code", "ab 1");
  F3Set(items, item, "Name", "a name that is longer than its field");
  // A code is stored in capitals with an underscore for the space; a text is cut to the 19
  // characters that its field can hold.
  EXPECT_EQ(F3Get(items, item, "Code"), "AB_1");
  EXPECT_EQ(F3Get(items, item, "Name"), "a name that is long");

  // Keeps all bytes of the record, to show that setting an unknown name changes none of them.
  const std::string untouched(static_cast<char *>(item), RecordTypeSize(items));
  F3Set(items, item, "Nothing", "1");
  F3Set(items, item, "OldCode", "1"); // OldCode is only a second name for a field, so nothing is stored
  EXPECT_EQ(std::string(static_cast<char *>(item), RecordTypeSize(items)), untouched);
  EXPECT_EQ(F3Get(items, item, "Nothing"), "");

  EXPECT_EQ(RecordTypeByName("ORDERVC"), orders);
  EXPECT_EQ(RecordTypeByName("NothingVc"), -1);
  EXPECT_EQ(RecordTypeSize(0), 0);
  EXPECT_EQ(RecordTypeSize(-5), 0);
}

TEST_F(Records, RowsComeGoAndMove) {
  // Putting a row at the index that equals the count appends it.
  for (const char *text : {"a", "b", "c"}) MatRowPut(orders, order, MatRowCount(orders, order), TextRow(text).data());
  EXPECT_EQ(texts(), "a,b,c,");
  // The insertion gives a,x,b,c and the first deletion x,b,c. Index 3 is then behind the last row,
  // so the second deletion does nothing.
  MatRowInsert(orders, order, 1, TextRow("x").data());
  MatRowDelete(orders, order, 0);
  MatRowDelete(orders, order, 3);
  EXPECT_EQ(texts(), "x,b,c,");
  // Row 3 does not exist yet and is made as an empty row before z.
  MatRowPut(orders, order, 4, TextRow("z").data());
  EXPECT_EQ(texts(), "x,b,c,,z,");

  // Stores a copy of one of the record's own rows, whose memory moves while it is copied.
  MatRowPut(orders, order, 500, HandleItems<char>(*reinterpret_cast<Handle *>(static_cast<char *>(order) + 4)).data());
  EXPECT_EQ(MatRowCount(orders, order), 501);
  EXPECT_TRUE(texts().ends_with(",x,"));

  // One byte is less than a row needs, so these calls must refuse before they use the pointer.
  char nothing = 7;
  EXPECT_EQ(MatRowCount(items, item), 0);
  MatRowPut(items, item, 0, &nothing);
  MatRowPut(orders, order, -1, &nothing);
  EXPECT_FALSE(MatRowGet(items, item, 0, &nothing));
  EXPECT_FALSE(MatRowGet(orders, order, 501, &nothing));
  EXPECT_EQ(nothing, 7);
}

TEST_F(Records, RowFieldsBelongToTheirKind) {
  std::string row(MatRowSize(orders), '\0');
  row[0] = 1;
  RowF3Set(orders, row.data(), "Sum", "12");
  EXPECT_EQ(RowF3Get(orders, row.data(), "Sum"), "12.00");
  row[0] = 2; // a row of kind 2 has other fields in the same bytes
  RowF3Set(orders, row.data(), "Text", "two");
  // Sum is no field of kind 2. If this were stored, it would overwrite bytes of Text.
  RowF3Set(orders, row.data(), "Sum", "13");
  EXPECT_EQ(RowF3Get(orders, row.data(), "Text"), "two");
  EXPECT_EQ(RowF3Get(orders, row.data(), "Sum"), "");
}

TEST_F(Records, CopiesHaveRowsOfTheirOwn) {
  Handle buffer;
  void *copy = NewRecordBuffer(orders, buffer);
  // Gives the copy a row, so that there is something to free when it is overwritten.
  MatRowPut(orders, copy, 0, TextRow("old").data());
  CopyRecordBuffer(orders, order, copy); // frees the old rows
  EXPECT_EQ(MatRowCount(orders, copy), 0);
  MatRowPut(orders, order, 0, TextRow("new").data());
  CopyRecordBuffer(orders, order, copy);
  // The copy must keep its row when the original loses the same one, which shows that they do not
  // share memory.
  MatRowDelete(orders, order, 0);
  EXPECT_EQ(MatRowCount(orders, copy), 1);

  // The handle of an order's rows is at byte 4 of the record. The reference shows its value after
  // each call below.
  Handle &rows = *reinterpret_cast<Handle *>(static_cast<char *>(copy) + 4);
  ResetRecordRows(orders, copy);
  EXPECT_EQ(rows, DetachedRows);
  EXPECT_EQ(MatRowCount(orders, copy), 0);
  // Must also accept the mark DetachedRows, and leaves an empty handle.
  FreeRecordRows(orders, copy);
  EXPECT_EQ(rows, Handle{});
  DisposeRecordBuffer(orders, buffer);
  EXPECT_EQ(buffer, Handle{});
}

TEST(HandleArrays, GrowWithZerosAndLoseElements) {
  OwnedHandle array;
  GrowHandleZeroed(array.variable(), 6);
  std::iota(HandleItems<char>(array.get()).begin(), HandleItems<char>(array.get()).end(), 'a');
  // Index and element size are given, so this removes bytes 2 and 3 of "abcdef" and leaves "abef".
  // Indexes 2 and -1 are then outside the array and change nothing.
  DeleteArrayElem(array.get(), 1, 2);
  DeleteArrayElem(array.get(), 2, 2);
  DeleteArrayElem(array.get(), -1, 2);
  GrowHandleZeroed(array.variable(), 5);
  const auto left = HandleItems<char>(array.get());
  // The length 5 is needed to include the zero byte that growing from 4 to 5 bytes has added.
  EXPECT_EQ(std::string(left.begin(), left.end()), std::string("abef\0", 5));
}
