#include "ledger/records/actions.h"

#include "messages/Editing.h"
#include "messages/Records.h"
#include "registers/ReceiptVc.h"
#include "support/company.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

std::vector<std::int32_t> ran, followed;

// Action 2 approves receipts, but refuses receipt 4. Action 11 prints them, and fails on receipt 1.
const RecordAction actions[] = {
    Action<ReceiptVc>{
        .number = 2,
        .mayRun = [](const ReceiptVc &receipt) { return !receipt.OKFlag; },
        .run =
            [](ReceiptVc &receipt, Recid) {
              ran.push_back(receipt.SerNr);
              receipt.OKFlag = 1;
              return receipt.SerNr == 4 ? ActionResult::refused : ActionResult::changed;
            },
        .afterStore = [](const ReceiptVc &receipt, Recid) { followed.push_back(receipt.SerNr); },
    },
    Action<ReceiptVc>{
        .number = 11,
        .run =
            [](ReceiptVc &receipt, Recid) {
              ran.push_back(receipt.SerNr);
              return receipt.SerNr == 1 ? ActionResult::refused : ActionResult::done;
            },
        .whileEdited = Edited::runs,
    },
};

class Actions : public testing::Test {
protected:
  Actions() {
    AddActions(actions);
    ran.clear(), followed.clear();
    for (int number = 1; number <= 5; number++) {
      Record<ReceiptVc> receipt;
      receipt->SerNr = number;
      InsertRecord(receipt);
      ids.push_back(receipt.id);
    }
  }
  ~Actions() { ForgetActions(); }
  static bool isApproved(std::int32_t number) { return Find<ReceiptVc>(number)->OKFlag; }

  Company company;
  std::vector<Recid> ids;
};

TEST_F(Actions, StoreWhatTheyChangeOnce) {
  EXPECT_TRUE(RunRecordAction(2, ReceiptVc::number, ids[0]));
  EXPECT_TRUE(isApproved(1));
  EXPECT_FALSE(RunRecordAction(2, ReceiptVc::number, ids[0])) << "a second time";
  EXPECT_THAT(ran, ElementsAre(1));
  EXPECT_THAT(followed, ElementsAre(1));
  EXPECT_FALSE(RunRecordAction(2, ReceiptVc::number, 9999)) << "somebody has deleted it";
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::RecordDeleted}));
  EXPECT_TRUE(RunRecordAction(7, ReceiptVc::number, ids[0])) << "no such action";
}

TEST_F(Actions, StopAtARecordThatSomebodyEdits) {
  Record<ReceiptVc> edited;
  ASSERT_TRUE(LockAndReadRecord(ReceiptVc::number, ids[2], edited.buffer()));
  RunActionOnList(2, ReceiptVc::number, ids);
  EXPECT_TRUE(isApproved(2));
  EXPECT_FALSE(isApproved(3) || isApproved(5));
  EXPECT_EQ(shownMessages.back().number, msg::BeingEdited);
  ran.clear();
  RunActionOnList(11, ReceiptVc::number, ids);
  EXPECT_THAT(ran, ElementsAre(1, 2, 3, 4, 5)) << "printing goes on";
  UnlockRecord(ReceiptVc::number, ids[2]);
}

// Receipt 1 is approved already, receipt 3 has been deleted, and the action refuses receipt 4.
TEST_F(Actions, GoOnAfterARecordThatIsRefused) {
  RunRecordAction(2, ReceiptVc::number, ids[0]);
  DeleteRecordById(Find<ReceiptVc>(3));
  RunActionOnList(2, ReceiptVc::number, ids);
  EXPECT_TRUE(isApproved(2) && isApproved(5));
  EXPECT_FALSE(isApproved(4));
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::RecordDeleted, ". Left as they were: 1, 4"}));
}

} // namespace
