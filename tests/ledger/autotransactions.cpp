// Automatic transactions: a user types a code instead of an account, and gets the rows that belong to the code.
#include "ledger/books/autotransactions.h"

#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/AutoTransVc.h"
#include "support/books.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class AutoTransactions : public testing::Test {
protected:
  AutoTransactions() { AddRules(AutoTransactionRules()); }
  static void define(std::string_view code, std::initializer_list<AutoTransVc::Row> rows) {
    Record<AutoTransVc> transaction;
    transaction->Code = code;
    for (const auto &row : rows) AddRow(*transaction, row);
    EXPECT_EQ(InsertRecord(transaction), 0);
  }
  static std::vector<std::string> expand(std::string_view code, const AutoRow &above, const m4val &difference) {
    const auto result = ExpandAutoTransaction(code, &above, difference);
    std::vector<std::string> rows;
    for (const AutoRow &row : result->rows)
      rows.push_back(row.account.str() + "/" + row.objects.str() + "/" + row.text.str() + " " +
                     M4ValToText(row.debit, 2).str() + "|" + M4ValToText(row.credit, 2).str());
    return rows;
  }
  Company company;
  Books books;
  AutoRow above = {.account = "4010", .objects = "A", .text = "Rent", .vatCode = "1", .debit = 1000};
};

TEST_F(AutoTransactions, TakePartsOfTheRowAbove) {
  define("SPLIT", {{.Account = "!", .DebitText = "30%"}, {.Account = "3010", .CreditText = "="}});
  EXPECT_THAT(expand("SPLIT", above, 1000), ElementsAre("4010/A/Rent 300.00|", "3010//Sales |300.00"));
  EXPECT_TRUE(ExpandAutoTransaction("SPLIT", &above, 1000)->replaceAbove);

  define("PARTS", {{.Account = "#", .Objects = "#", .RowText = "#", .CreditText = "50%"},
                   {.Account = "1910", .DebitText = "33%%"},
                   {.Account = "1910", .RowText = "Fee", .DebitText = "2*(1.5+3)-8/4"},
                   {.Account = "1910", .RowText = "Back", .CreditText = "-3+11"},
                   {.Account = "1910", .CreditText = "="}});
  above.debit = 1001;
  EXPECT_THAT(expand("PARTS", above, 1001), ElementsAre("4010/A/Rent |500.50", "1910//Cash 330.00|", "1910//Fee 7.00|",
                                                        "1910//Back |8.00", "1910//Cash |829.50"));
  define("THIRD", {{.Account = "1910", .DebitText = "100/3"}});
  EXPECT_EQ(ExpandAutoTransaction("THIRD", nullptr, 0)->rows[0].debit, "33.33"_m) << "whole cents";
  EXPECT_FALSE(ExpandAutoTransaction("NONE", &above, 0));
}

// Amounts with blanks between thousands are read whole. A decimal comma and a decimal point are both understood, as the
// company's formats may have changed since the amount was typed.
TEST_F(AutoTransactions, HaveTheirWholeAmountsInAllFormats) {
  define("WHOLE", {{.Account = "1910", .RowText = "Rent", .DebitText = "12 500"},
                   {.Account = "1910", .RowText = "More", .DebitText = "1 000%"},
                   {.Account = "1910", .RowText = "Half", .DebitText = "2,5*3"}});
  EXPECT_THAT(expand("WHOLE", above, 0),
              ElementsAre("1910//Rent 12500.00|", "1910//More 10000.00|", "1910//Half 7.50|"));
}

TEST_F(AutoTransactions, LeaveToTheUserWhatIsOpen) {
  define("OPEN", {{.Account = "1910", .DebitText = "5"}, {.DebitText = "5"}, {.Account = "3010"}});
  const auto rows = ExpandAutoTransaction("OPEN", nullptr, 0);
  EXPECT_EQ(rows->unfinished, 1);
  EXPECT_TRUE(rows->needsAccount);
  EXPECT_FALSE(rows->replaceAbove);
}

TEST_F(AutoTransactions, AreChecked) {
  const auto store = [](std::string_view code, const AutoTransVc::Row &row) {
    Record<AutoTransVc> transaction;
    transaction->Code = code;
    AddRow(*transaction, row);
    return InsertRecord(transaction) ? shownMessages.back().number : 0;
  };
  EXPECT_EQ(store("", {}), msg::EnterValue);
  EXPECT_EQ(store("A.B", {}), msg::CodeWithCommaOrStop);
  EXPECT_EQ(store("A", {.Account = "9"}), msg::UnknownAccount);
  EXPECT_EQ(store("A", {.Account = "1910", .VATCode = "9"}), msg::UnknownCode);
  EXPECT_EQ(store("A", {.Account = "#", .VATCode = "#"}), 0);
}

} // namespace
