// Cash in and cash out: what is refused, and what an approval posts.
#include "modules/cashregister/cash.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PostingBlock.h"
#include "blocks/VATCodesBlock.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "modules/cashregister/door.h"
#include "registers/CounterVc.h"
#include "support/books.h"
#include "texts/Program.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Cash : public testing::Test {
protected:
  Cash() {
    AddRules(CashRules());
    PayModesBlock modes[] = {{.PMCode = "C", .PMAccount = "1910", .PMText = "Cash"}};
    StoreBlock(PayModesBlock::number, modes, sizeof modes);
    PostingBlock posted{};
    posted.PostCashIn = posted.PostCashOut = 1;
    StoreSettings(posted);
    for (const CounterVc &from : {CounterVc{"SALE", "", "3010"}, {"BUY", "", "4010"}, {"GONE", "", "9999"}}) {
      Record<CounterVc> counter(from);
      StoreRecord(counter);
    }
  }

  Company company;
  Books books;
};

TEST_F(Cash, IsPostedOnceWhenItIsApprovedAndThenStays) {
  Record<CashInVc> in({.SerNr = -1, .Total = 250, .TransDate = D(2005, 3, 1), .PayMode = "C", .CounterCode = "SALE"});
  ASSERT_EQ(InsertRecord(in), 0);
  EXPECT_EQ(CountRecords(TransactionVc::number), 0);
  in->OKFlag = 1;
  ASSERT_EQ(UpdateRecord(in), 0);
  in->Total = 999;
  in->Comment = "Later";
  ASSERT_EQ(UpdateRecord(in), 0);
  EXPECT_EQ(Find<CashInVc>(1)->Total, m4val(250));
  EXPECT_EQ(Find<CashInVc>(1)->Comment, "Later");
  EXPECT_THAT(RowsAsText(*Find<TransactionVc>(SourceType::cashIn, 1)),
              ElementsAre("1910 debit 250.00", "3010 credit 250.00"));

  Record<CashOutVc> out(
      {.SerNr = -1, .Total = 40, .TransDate = D(2005, 3, 1), .PayMode = "C", .CounterCode = "BUY", .OKFlag = 1});
  ASSERT_EQ(InsertRecord(out), 0);
  EXPECT_THAT(RowsAsText(*Find<TransactionVc>(SourceType::cashOut, 1)),
              ElementsAre("4010 debit 40.00", "1910 credit 40.00"));
}

TEST_F(Cash, HasTheVatOfItsCodeAndOtherwiseNone) {
  VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank, .OutputVATAcc = "2610"}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  const auto taken = [](std::string_view vatCode, const m4val &vat, const m4val &net) {
    Record<CashInVc> in({.SerNr = -1,
                         .VATSum = Blank,
                         .Total = 10,
                         .TransDate = D(2005, 3, 1),
                         .PayMode = "C",
                         .CounterCode = "SALE",
                         .CounterName = "Coffee",
                         .VATCode = vatCode,
                         .OKFlag = 1});
    EXPECT_EQ(InsertRecord(in), 0);
    EXPECT_EQ(in->VATSum, vat);
    EXPECT_EQ(in->NetSum, net);
    const auto posted = Find<TransactionVc>(SourceType::cashIn, in->SerNr);
    EXPECT_EQ(posted->TransText, "Coffee");
    return RowsAsText(*posted);
  };
  EXPECT_THAT(taken("", 0, 10), ElementsAre("1910 debit 10.00", "3010 credit 10.00"));
  EXPECT_THAT(taken("1", 2, 8), ElementsAre("1910 debit 10.00", "3010 credit 8.00", "2610 credit 2.00"));
}

TEST_F(Cash, NeedsItsModeItsCounterCodeAndTheirAccounts) {
  const std::tuple<const char *, const char *, int> cases[] = {{"", "BUY", msg::EnterPaymentMode},
                                                               {"X", "BUY", msg::UnknownCode},
                                                               {"C", "4010", msg::UnknownCode},
                                                               {"C", "GONE", texts::Program::PleaseNote}};
  for (const auto &[mode, counter, message] : cases) {
    Record<CashOutVc> out(
        {.SerNr = -1, .Total = 40, .TransDate = D(2005, 3, 1), .PayMode = mode, .CounterCode = counter, .OKFlag = 1});
    EXPECT_EQ(InsertRecord(out), -1) << mode << counter;
    EXPECT_EQ(shownMessages.back().number, message) << mode << counter;
  }

  Record<CounterVc> counter(CounterVc{"COFFEE", "Coffee", "3010"}); // too long: a cash record has room for COFFE
  EXPECT_NE(InsertRecord(counter), 0);
  EXPECT_EQ(shownMessages.back().number, msg::CounterCodeTooLong);
  StoreRecord(counter); // as an older version did
  counter->Name = "Coffee and cake";
  EXPECT_EQ(UpdateRecord(counter), 0);
}

} // namespace
