#include "ledger/books/references.h"

#include "blocks/FiscalYearsBlock.h"
#include "registers/ContactVc.h"
#include "registers/ContractVc.h"
#include "registers/ExchRateVc.h"
#include "registers/InvoiceVc.h"
#include "support/company.h"
#include "support/values.h"
#include "texts/Sources.h"

#include <gtest/gtest.h>

namespace {

class References : public testing::Test {
protected:
  References() {
    FiscalYearsBlock years[] = {
        {.YearCode = "2005", .StartDate = D(2005, 1, 1), .EndDate = D(2005, 12, 31), .YearHandle = 50}};
    StoreBlock(FiscalYearsBlock::number, years, sizeof years);
  }
  Company company;
};

TEST_F(References, GoToTextAndBack) {
  const std::string invoice = GetLangText(texts::Sources::Invoice).str();
  EXPECT_EQ(FormatTransactionNumber(SourceType::invoice, 17), str255(invoice + ".17"));
  EXPECT_EQ(FormatTransactionNumber(50, 17), "2005.17");
  EXPECT_EQ(FormatTransactionNumber(60, 17), "17") << "there is no such year";
  for (int source = 201; source <= 213; source++) {
    const TransactionName name = ParseTransactionNumber(FormatTransactionNumber(static_cast<std::int16_t>(source), 8));
    EXPECT_EQ(name.sourceType, source);
    EXPECT_EQ(name.number, 8);
  }
  EXPECT_EQ(ParseTransactionNumber(invoice + ":17").number, 17);
  EXPECT_EQ(ParseTransactionNumber("17").sourceType, 0);
  EXPECT_EQ(ParseTransactionNumber("17").number, 17);
  const auto [from, to] = ParseTransactionRange("2005.1:2005.99");
  EXPECT_EQ(from.sourceType, 50);
  EXPECT_EQ(from.number, 1);
  EXPECT_EQ(to.number, 99);
  EXPECT_EQ(ParseTransactionRange("205.1:2005.99").to.sourceType, 0) << "not all up to there";
}

TEST_F(References, OfRowsNameBankLinesAndTransactions) {
  TransactionVc::Row row{.RowKind = 1, .BankTransNr = 12, .BankLineNr = 3};
  EXPECT_EQ(RowReferenceText(row), "12.3");
  row.BankLineNr = 0;
  EXPECT_EQ(RowReferenceText(row), "");
  row = {.RowKind = 4};
  RowAs<TransactionVc::RefersToRow>(row).RefNumber = 5;
  RowAs<TransactionVc::RefersToRow>(row).RefSourceType = 50;
  EXPECT_EQ(RowReferenceText(row), "2005.5");
  EXPECT_EQ(TransactionRefText(BankLineVc{}), "");
  EXPECT_EQ(TransactionRefText(BankLineVc{.RefNumber = 9, .RefSourceType = 50}), "2005.9");
}

TEST_F(References, RecordsAreNamedByTheirKey) {
  const auto key = [](const auto &record) { return GetRecordKeyText(record.number, &record); };
  EXPECT_EQ(key(InvoiceVc{.SerNr = 1001}), "1001");
  EXPECT_EQ(key(ContractVc{.CustCode = "ACME", .SerNr = 7}), "7");
  EXPECT_EQ(key(TransactionVc{.Number = 5, .SourceType = 201}), "5");
  EXPECT_EQ(key(ExchRateVc{.CurncyCode = "EUR"}), "EUR");
  EXPECT_EQ(key(ContactVc{.CustCode = "ACME", .Contact = "Ann Lee"}), "Ann Lee");
}

} // namespace
