// The table of open windows, and which windows close together.
#include "support/windows.h"

#include "messages/Program.h"
#include "registers/ReceiptVc.h"
#include "windows/frame/shell.h"
#include "windows/window/windowrecord.h"

#include <gtest/gtest.h>

class WindowTable : public testing::Test {
protected:
  OpenWindows windows;
};

TEST_F(WindowTable, HasRoomForAHundred) {
  for (Window window = 1; window <= LastWindow; window++) ASSERT_EQ(CreateWindowOfClass(test::bar), window);
  EXPECT_EQ(CreateWindowOfClass(test::bar), 0);
  EXPECT_TRUE(shownMessages.empty()) << "nobody has asked for a bar";
  EXPECT_EQ(CreateWindowOfClass(test::receipt), 0);
  EXPECT_EQ(shownMessages.back().number, msg::TooManyWindows);
  EXPECT_EQ(windows.screen.windows.all.size(), 100u);
  CloseWindowSlot(3);
  EXPECT_EQ(CreateWindowOfClass(test::receipt), 3); // numbers are used again
  EXPECT_EQ(FindWindowOfClass(test::receipt), 3);
  EXPECT_EQ(FindWindowOfClass(test::bar), 1);
  EXPECT_EQ(CreateWindowOfClass(Language::windowClasses), 0); // there is no such class
  EXPECT_EQ(shownMessages.size(), 1u);
}

TEST_F(WindowTable, WindowsCloseWithTheirOwner) {
  const Window receipt = windows.open(test::receipt);
  const Window choices = windows.open(test::choices), inner = windows.open(test::choices),
               bar = windows.open(test::bar);
  EXPECT_EQ(WindowOwner(choices), receipt);
  WindowAt(inner).owner = choices;
  WindowAt(bar).owner = receipt;
  shell.current = receipt;
  CloseWindowSlot(receipt);
  EXPECT_FALSE(IsWindowOpen(choices) || IsWindowOpen(inner));
  EXPECT_TRUE(IsWindowOpen(bar));
  EXPECT_EQ(shell.current, bar);
  EXPECT_EQ(windows.screen.windows.all.size(), 1u);
}

TEST_F(WindowTable, ARuleMayGoOnWithTheRecordOfAWindowThatItClosed) {
  const Window window = windows.open(test::receipt);
  const std::size_t handles = M4HandlesInUse();
  ReceiptVc &receipt = Shown<ReceiptVc>(window);
  AddRow(receipt, {.InvNr = 7});
  CloseWindowSlot(window);
  EXPECT_EQ(RowsOf(receipt)[0].InvNr, 7);
  receipt.Comment = "lost";

  EXPECT_TRUE(Shown<ReceiptVc>(window).Comment.empty());
  EXPECT_EQ(ShownRows<ReceiptVc::Row>(window).size(), 0u);
  EXPECT_EQ(WindowClassOf(window), 0);
  windows.open(test::bar);
  EXPECT_LE(M4HandlesInUse(), handles + 1);
}

TEST_F(WindowTable, ARecordThatWasBeingEditedIsFreeAgain) {
  Record<ReceiptVc> receipt;
  ASSERT_EQ(InsertRecord(receipt), 0);
  const Window window = windows.open(test::receipt);
  ASSERT_TRUE(LockAndReadRecord(ReceiptVc::number, receipt.id, WindowRecordBuffer(window)));
  WindowAt(window).recordId = receipt.id;
  WindowAt(window).state = RecordState::edit;
  EXPECT_FALSE(LockAndReadRecord(ReceiptVc::number, receipt.id, receipt.buffer()));
  CloseWindowSlot(window);
  EXPECT_TRUE(LockAndReadRecord(ReceiptVc::number, receipt.id, receipt.buffer()));
}
