#include "definitions/compiler/windowbuilder.h"
#include "definitions/smalllanguage.h"
#include "definitions/windowformat.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace small;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Windows : public testing::Test {
protected:
  static constexpr int order = 5;

  void begin(WindowType type = wtRecord) {
    windows.begin("Order", order, type);
    windows.record("OrderVc");
  }
  const WindowDesc &made() {
    windows.end();
    EXPECT_THAT(faults.list(), IsEmpty());
    return language.windows[order];
  }

  Faults faults;
  Language language = SmallLanguage();
  LanguageBuilder builder{language, faults};
  WindowBuilder windows{builder, faults};
};

TEST_F(Windows, KnowTheirRecordAndWhereItsFieldsLie) {
  begin();
  windows.field(100, 20, 80, "Number", Editable::newOnly, "SerNr");
  windows.field(100, 40, -40, "Number", Editable::newOnly, "SerNr"); // ends 40 before the right edge
  windows.linkedField("SerNr");
  const WindowDesc &window = made();
  EXPECT_EQ(window.recordSize, language.records[orders].size);
  EXPECT_EQ(window.fields[0].box, (Rect{32, 100, 36, 180}));
  EXPECT_EQ(window.fields[0].type, ftNumber);
  EXPECT_EQ(window.fields[1].box.right, -40);
  EXPECT_EQ(window.fields[0].linked, -1);
  EXPECT_EQ(window.fields[1].linked, 0);
}

TEST_F(Windows, MarkTheLettersThatChooseAControl) {
  begin();
  for (const char *caption : {"_Save", "Sa_ve", "save", "", "Last_"}) windows.button(0, 0, 9, 9, 4, caption);
  std::vector<std::string> marks;
  for (const ControlItem &button : made().controls) {
    EXPECT_EQ(button.offset, 4); // number of the command
    marks.push_back(button.caption + (button.mnemonic ? std::string(1, char(button.mnemonic)) : "") +
                    std::to_string(button.mnemonicPosition));
  }
  EXPECT_THAT(marks, ElementsAre("SaveS1", "SaveV3", "saveS1", "0", "LastL1"));
}

TEST_F(Windows, ARowHasAsManyCellsAsItsFullestKindShowsOnATab) {
  begin();
  windows.field(0, 0, 50, "Number", Editable::always, "SerNr");
  windows.matrix(0, 50, 300, 200, 100);
  windows.matrixScrollBar();
  windows.matrixKind("Kind");
  windows.column(1, 0, "Item", "Item");
  windows.columnTab(1);
  windows.column(1, 50, "Sum", "Sum");
  windows.column(1, 90, "Kind", "Kind");
  windows.columnTab(2);
  windows.column(2, 50, "Text", "Text");
  windows.labelColumn(2, 20, "also");
  const MatrixArea &matrix = made().matrices.at(0);
  EXPECT_EQ(matrix.cellsPerRow, 3);
  EXPECT_EQ(matrix.firstCell, 2);
  EXPECT_EQ(matrix.rowSize, language.records[orders].rows->size);
  EXPECT_EQ(language.windows[order].controls[matrix.scrollBar].box, (Rect{50, 299, 200, 315}));
}

TEST_F(Windows, HaveTheTabsOfTheirPagesInTheLowerRightCorner) {
  begin();
  windows.page(0, 300, false, "", "SerNr");
  windows.pageTabs(3);
  const auto &tabs = made().controls;
  ASSERT_EQ(tabs.size(), 3u);
  EXPECT_EQ(tabs[0].box, (Rect{282, -106, 302, -77}));
  EXPECT_EQ(tabs[2].box.left, -46);
  EXPECT_EQ(tabs[2].high, 3);
}

// The format of a window in the language file, on which other programs rely that read the file.
TEST_F(Windows, LieInTheFileAsTheFormatSays) {
  windows.begin("List", order, wtList);
  windows.record("ItemVc");
  windows.detailClass(12);
  windows.limits(200, 100, 0, -1);
  windows.listArea(0, 40, -16, -1);
  windows.listColumn(5, 6, "Name", "Name", false, "Name");
  windows.icon(20, 18, 400, 401, 10, 3, "Items");
  windows.menuItem("Approve", 'A', 2);
  const std::string bytes = WriteWindow(made());

  const auto at = [&](int position) {
    std::int16_t number;
    std::memcpy(&number, bytes.data() + position, 2);
    return number;
  };
  const auto list = [&](int number) { return at(4 * number); };
  EXPECT_EQ(at(44 + 2 * 6), 1); // list columns
  EXPECT_EQ(at(84), 100);       // least height
  EXPECT_EQ(at(90), 0);
  EXPECT_EQ(at(92), wtList);
  EXPECT_EQ(at(94), 12);
  EXPECT_EQ(at(100), items);
  EXPECT_EQ(at(104), 1);
  EXPECT_EQ(at(110), order);
  EXPECT_EQ(bytes.substr(112, 5), "\4List");
  EXPECT_EQ(at(list(2) + 12), 16);                                      // a scroll bar
  EXPECT_EQ(at(list(3) + 8), 0);                                        // is the first control
  EXPECT_EQ(bytes.substr(list(6) + 24, 6), std::string("\4Name\0", 6)); // key
  EXPECT_EQ(bytes.substr(list(6) + 56, 5), "\4Name");
  EXPECT_EQ(at(list(8) + 12), 10);
  EXPECT_EQ(bytes.substr(list(8) + 18, 6), "\5Items");
  EXPECT_EQ(at(list(10) + 6), 2);
  EXPECT_EQ(bytes.substr(list(10) + 8, 8), "\7Approve");

  EXPECT_EQ(WriteWindow(ReadWindow(bytes)), bytes);
}

TEST_F(Windows, WhatTheyCannotShowIsReported) {
  windows.begin("Open", 6, wtPlain);
  begin(); // the previous window has no end()
  windows.record("NoVc");
  windows.field(0, 0, 50, "", Editable::always, "Missing");
  windows.typedField(0, 0, 50, "", ftText, Editable::always, 5, "SerNr");
  windows.checkBox(0, 0, 1, "", "SerNr");
  windows.column(1, 0, "", "Text");
  windows.listColumn(0, 0, "", "SerNr", false, "Missing");
  windows.end();
  windows.begin("", 750, wtPlain);
  EXPECT_THAT(faults.list(),
              ElementsAre(HasSubstr("Open has no end"), HasSubstr("NoVc is no register"),
                          HasSubstr("fdp missing Missing"), HasSubstr("Wrong type SerNr"), HasSubstr("the type int"),
                          HasSubstr("Text: it is no field of the window's rows"), HasSubstr("Missing is no key"),
                          HasSubstr("numbers 0 to 749")));
}
