// Finding records and walking over them, as rules and windows do.
#include "support/company.h"

#include "registers/CustVc.h"
#include "registers/ExchRateVc.h"
#include "registers/InvoiceVc.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Each test has a company of its own. `Numbers` turns a walk into a list, so that one comparison
// checks which records came and in which order.
class Finding : public testing::Test {
protected:
  Company company;

  // Stores an invoice and returns the id that the store gave it. With `rows` of 2 it gets two
  // rows, with the quantities 0 and 1.
  static Recid Store(std::string_view customer, int number, int rows = 0) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = number;
    invoice->CustCode = customer;
    for (int i = 0; i < rows; i++) AddRow(*invoice, {.ArtCode = "ITEM", .Quant = m4val(i)});
    StoreRecord(invoice);
    return invoice.id;
  }
  template <class Range> static std::vector<int> Numbers(const Range &range) {
    std::vector<int> numbers;
    for (auto &invoice : range) numbers.push_back(invoice->SerNr);
    return numbers;
  }
};

TEST_F(Finding, ByTheLeadingFieldsOfAnyKey) {
  Store("ACME", 7, 2);
  Store("ACME", 3);
  Store("ZEBRA", 5);

  const auto byNumber = Find<InvoiceVc>(7);
  ASSERT_TRUE(byNumber);
  EXPECT_EQ(byNumber->CustCode, "ACME");
  EXPECT_EQ(byNumber.rows().size(), 2u);
  EXPECT_FALSE(Find<InvoiceVc>(4));

  // Both invoices of ACME fit. Within one customer the key is ordered by number, so 3 comes first
  // although 7 was stored first.
  EXPECT_EQ(Find(InvoiceVc::By::CustCode, "ACME")->SerNr, 3);
  EXPECT_EQ(Find(InvoiceVc::By::CustCode, "ACME", 7)->SerNr, 7);
  EXPECT_EQ(FindLast(InvoiceVc::By::CustCode, "ACME")->SerNr, 7);
  EXPECT_FALSE(FindLast(InvoiceVc::By::CustCode, "BETA"));
  EXPECT_TRUE(Exists(InvoiceVc::By::CustCode, "ZEBRA"));
  // A text has to match as a whole: ZEBR is only the beginning of a code.
  EXPECT_FALSE(Exists(InvoiceVc::By::CustCode, "ZEBR"));
}

TEST_F(Finding, TheRateInForceOnADay) {
  for (const auto &[currency, month] : {std::pair("EUR", 1), {"EUR", 4}, {"GBP", 2}}) {
    Record<ExchRateVc> rate;
    rate->CurncyCode = currency;
    rate->TransDate = {1, static_cast<std::int16_t>(month), 2005};
    StoreRecord(rate);
  }
  const auto month = [](std::string_view currency, tLongDate day) {
    // Takes the last rate of the currency dated on or before the day: 31 March still gets the rate
    // of January. The result is used unchecked, so `month` is only for days that have a rate.
    return FindUpTo(ExchRateVc::By::CurncyCode, currency, day)->TransDate.month;
  };
  EXPECT_EQ(month("EUR", {31, 3, 2005}), 1);
  EXPECT_EQ(month("EUR", {1, 4, 2005}), 4);
  EXPECT_EQ(month("GBP", {31, 12, 2009}), 2);
  // There is no older rate of GBP, and the rates of EUR do not count.
  EXPECT_FALSE(FindUpTo(ExchRateVc::By::CurncyCode, "GBP", tLongDate{31, 1, 2005}));
}

TEST_F(Finding, WalksEverythingOrARange) {
  for (int number : {-1, 5, 1, 9}) Store("ACME", number);
  Store("BETA", 7);
  EXPECT_THAT(Numbers(Walk<InvoiceVc>()), ElementsAre(-1, 1, 5, 7, 9));
  // Both limits belong to the range, and neither has to exist: there is no invoice 2, so the walk
  // begins at 5.
  EXPECT_THAT(Numbers(Walk<InvoiceVc>().from(2).to(7)), ElementsAre(5, 7));
  EXPECT_THAT(Numbers(Walk(InvoiceVc::By::CustCode, "ACME")), ElementsAre(-1, 1, 5, 9));
  // With the customer given, the limits apply to the next field of the key, the number. Without
  // one, as below, they apply to the customer, and BETA is sorted after AZ.
  EXPECT_THAT(Numbers(Walk(InvoiceVc::By::CustCode, "ACME").from(1).to(5)), ElementsAre(1, 5));
  EXPECT_THAT(Numbers(Walk(InvoiceVc::By::CustCode).to("AZ")), ElementsAre(-1, 1, 5, 9));
  EXPECT_THAT(Numbers(Walk(InvoiceVc::By::CustCode, "CESAR")), ElementsAre());
}

// A loop may store and delete the records that it walks over. It still gets each record once, unless it moves a record
// further ahead in the key.
TEST_F(Finding, WalksOnWhileTheLoopStores) {
  for (int number : {1, 2, 3, 4}) Store("ACME", number);
  std::vector<int> seen;
  for (auto &invoice : Walk(InvoiceVc::By::CustCode, "ACME")) {
    seen.push_back(invoice->SerNr);
    switch (invoice->SerNr) {
    case 1: Store("AAA", 10); break; // sorted before all others, so the loop does not get it
    case 2: DeleteRecordById(invoice); break;
    case 3:
      invoice->CustCode = "BETA"; // leaves the range
      StoreRecord(invoice);
      break;
    }
  }
  EXPECT_THAT(seen, ElementsAre(1, 2, 3, 4));
}

TEST_F(Finding, StepsAsAWindowDoes) {
  const Recid first = Store("ACME", 1), second = Store("ACME", 2);
  Record<InvoiceVc> invoice = Find<InvoiceVc>(1);
  // Each step changes the buffer and the id in `invoice`, so the next one starts where it ended.
  const auto step = [&](auto call) {
    call(InvoiceVc::number, invoice.buffer(), invoice.id, {});
    return invoice.id;
  };
  EXPECT_EQ(step(PrevRecordFrom), first); // there is no previous record, so it stays
  EXPECT_EQ(step(NextRecordFrom), second);
  EXPECT_EQ(step(NextRecordFrom), second);
  // This deletes invoice 2, the last one. With nothing ahead of it, the next step goes back to
  // invoice 1 and reads it into the buffer.
  DeleteRecordById(invoice);
  EXPECT_EQ(step(NextRecordFrom), first);
  EXPECT_EQ(invoice->SerNr, 1);
  DeleteAllRecords(InvoiceVc::number);
  EXPECT_EQ(step(NextRecordFrom), NoRecord);
  EXPECT_EQ(CountRecords(InvoiceVc::number), 0);
}

// Windows, reports and the network read records by register number and by their position in a key.
TEST_F(Finding, ByPlace) {
  Store("ACME", 1, 3);
  Store("BETA", 2);
  Record<InvoiceVc> invoice;
  Recid id = 0;
  // Places count from 1 at the end of the key: BETA is 1 and ACME is 2.
  EXPECT_TRUE(ReadNthRecordFromEnd(InvoiceVc::number, "CustCode", 2, invoice.buffer(), &id, true));
  EXPECT_EQ(invoice->SerNr, 1);
  EXPECT_TRUE(invoice.rows().empty()) << "lists do not read rows";
  EXPECT_TRUE(ReadRecordById(InvoiceVc::number, id, invoice.buffer()));
  EXPECT_EQ(invoice.rows().size(), 3u);
  // The two records have the places 1 and 2. After a failed read the id is `NoRecord`, not that of
  // the record read before.
  for (int n : {-1, 0, 3}) EXPECT_FALSE(ReadNthRecord(InvoiceVc::number, n, invoice.buffer(), &id)) << n;
  EXPECT_EQ(id, NoRecord);

  // `NextRecord` keeps its place in `position` from call to call, and gets its own last result
  // back as `goOn`.
  std::int32_t position = -1;
  std::vector<int> numbers;
  invoice = {};
  bool goOn = true;
  while ((goOn = NextRecord(InvoiceVc::number, invoice.buffer(), 1, goOn, position))) numbers.push_back(invoice->SerNr);
  EXPECT_THAT(numbers, ElementsAre(1, 2));

  invoice = {};
  EXPECT_FALSE(FindRecordBack(InvoiceVc::number, invoice.buffer(), 0, false));
  EXPECT_EQ(CountRecordsByKey(InvoiceVc::number, ""), 0);
}

} // namespace
