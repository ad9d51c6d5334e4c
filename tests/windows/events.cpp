// Rules of window classes, as modules write them.
#include "support/windows.h"

#include "blocks/AccConvBlock.h"
#include "registers/CustVc.h"
#include "registers/ReceiptVc.h"
#include "windows/records/fields.h"
#include "windows/window/events.h"

#include <gtest/gtest.h>

namespace {

// Each test gets a new receipt window, opened before its body runs.
class WindowEvents : public testing::Test {
protected:
  OpenWindows windows;
  const Window window = windows.open(test::receipt);
};

} // namespace

TEST_F(WindowEvents, TheFirstRefusalCounts) {
  // Static, because a lambda without captures can use it. It keeps its value if the test is
  // repeated, so it is set to 0 each time.
  static int asked;
  asked = 0;
  const WindowRules rules[] = {
      WindowRulesFor<ReceiptVc>{
          .windowClass = test::receipt,
          .mayUseControl = [](Window, ReceiptVc &receipt,
                              FieldRef control) { return control == &ReceiptVc::OKFlag ? !receipt.OKFlag : true; },
          .mayInsertRow = [](Window, ReceiptVc &, int row) { return row > 0; }},
      WindowRulesFor<ReceiptVc>{.windowClass = test::receipt,
                                .mayUseControl = [](Window, ReceiptVc &, FieldRef) { return ++asked > 0; }},
      WindowRulesFor<CustVc>{.windowClass = test::customer,
                             .mayInsertRow = [](Window, CustVc &, int) { return false; }},
  };
  AddWindowRules(rules);
  // Control 0 is the OK box. While the flag is 0 the first rule agrees, so the second is asked too
  // and `asked` becomes 1.
  EXPECT_TRUE(AskMayUseControl(window, 0));
  Shown<ReceiptVc>(window).OKFlag = 1;
  EXPECT_FALSE(AskMayUseControl(window, 0));
  // With the flag set, the first rule refuses and the second is not asked, so the count is still
  // 1.
  EXPECT_EQ(asked, 1);
  EXPECT_FALSE(AskMayInsertRow(window, 0));
  // The rule for customers refuses every row, but does not count in a receipt window.
  EXPECT_TRUE(AskMayInsertRow(window, 1));
}

TEST_F(WindowEvents, AFieldIsKnownByItsMember) {
  const FieldRef comment = FieldAt(window, FieldNumber(window, &ReceiptVc::Comment));
  EXPECT_TRUE(comment == &ReceiptVc::Comment);
  EXPECT_FALSE(comment == &ReceiptVc::Row::InvNr); // lies at the same place in the row
  // The number of `Rows` is that of its first cell, which is in the column InvNr.
  const FieldRef invoice = FieldAt(window, FieldNumber(window, &ReceiptVc::Rows));
  EXPECT_TRUE(invoice == &ReceiptVc::Row::InvNr);
  EXPECT_FALSE(invoice == &ReceiptVc::Comment);
  const FieldRef code = FieldAt(windows.open(test::accounts), 1);
  EXPECT_TRUE(code == &AccConvBlock::Code);
}

// A rule that expects another type of record must not write beyond the end of the window's record.
TEST_F(WindowEvents, ARuleForAnotherRecordHarmsNobody) {
  const Window choices = windows.open(test::accounts);
  Shown<ReceiptVc>(choices).CurSum = m4val(5);
  // The window holds an AccConvBlock, so Shown gives a substitute receipt. The 5 written to it is
  // gone at the next call, which gives an empty one again.
  EXPECT_TRUE(Shown<ReceiptVc>(choices).CurSum.isZero());
}
