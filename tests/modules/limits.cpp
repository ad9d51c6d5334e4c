// Limits for all records: amounts that are too large, empty codes, and a bank amount that may be left out.
#include "definitions/fieldtypes.h"
#include "messages/Common.h"
#include "messages/Records.h"
#include "registers/InvoiceVc.h"
#include "registers/TransactionVc.h"
#include "registers/UnitVc.h"
#include "registers/UserReportVc.h"
#include "selling.h"

namespace {

class Limits : public Selling {};

TEST_F(Limits, RefuseWhatWouldOverflow) {
  const auto inDollars = [](const m4val &price, const m4val &rate) {
    auto invoice = invoiceOf({sold("WORK", 1, price, "0")});
    invoice->CurncyCode = "USD";
    invoice->ExchRate = rate;
    return invoice;
  };
  const m4val large = 9'000'000'000'000;
  EXPECT_EQ(refusalOf(invoiceOf({sold("WORK", 1, 10'000'000'000'000)})), msg::AmountTooLarge);
  EXPECT_EQ(errorPosition.column, OffsetOf(&Row::Price));
  EXPECT_EQ(refusalOf(invoiceOf({sold("WORK", 1, large, "0"), sold("WORK", 1, large, "0")})), msg::AmountTooLarge)
      << "the total";
  EXPECT_EQ(refusalOf(inDollars(large, 1000)), msg::AmountTooLarge) << "in home currency";
  EXPECT_EQ(refusalOf(inDollars(large, large)), msg::AmountTooLarge) << "beyond what can be worked out";
  EXPECT_EQ(refusalOf(inDollars(100, -700)), msg::NegativeRate);
  EXPECT_EQ(CountRecords(TransactionVc::number), 0);
  EXPECT_EQ(refusalOf(invoiceOf({sold("WORK", 1, large, "0")})), 0);

  auto draft = inDollars(large, large);
  draft->OKFlag = 0;
  EXPECT_FALSE(RunRecordAction(RecordActions::approveInvoice, InvoiceVc::number, stored(std::move(draft)).id));
}

// A record without a code is refused. Otherwise, OK in an empty window would store a unit with an empty code, and all
// items without a unit would have it.
TEST_F(Limits, WhatIsKnownByItsCodeNeedsOne) {
  for (const char *code : {"", " ", "PC"}) {
    Record<UnitVc> unit(UnitVc{.Name = "Piece"});
    Str2Field(&unit->Code, ftCode, decltype(unit->Code)::capacity, code);
    EXPECT_EQ(InsertRecord(unit) == 0, code == std::string("PC")) << code;
  }
  EXPECT_EQ(shownMessages, std::vector(2, ShownMessage{msg::EnterValue}));
  Record<UserReportVc> nobodys;
  EXPECT_EQ(InsertRecord(nobodys), 0);
}

TEST_F(Limits, ABlankBankAmountIsWhatTheRowsSay) {
  auto receipt = NewRecord<ReceiptVc>();
  receipt->OKFlag = 1;
  AddRow(*receipt, {.RowKind = 1, .InvNr = stored(invoiceOf({sold("WORK", 1, 100)}))->SerNr});
  ReceiptVc::Row &row = RowsOf(*receipt)[0];
  row.CustCode = "ACME", row.PaidDate = receipt->TransDate, row.RecVal = 125;
  ASSERT_EQ(InsertRecord(receipt), 0);
  EXPECT_EQ(RowsAsText(*Find<TransactionVc>(SourceType::receipt, receipt->SerNr)),
            (std::vector<std::string>{"1510 credit 125.00", "1910 debit 125.00"}));
}

} // namespace
