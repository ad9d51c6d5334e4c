// The files with which invoices are handed to a finance company.
#include "bank.h"
#include "messages/BankFiles.h"
#include "registers/CustHistVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "registers/ReceiptVc.h"

#include <sstream>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class FinanceFiles : public testing::Test, protected BankFiles {
protected:
  // Invoice 1 and its credit note 2 are to be sent, invoices 3 and 4 are not.
  FinanceFiles() {
    import(AsFile("country\nSE|Sweden\n\npd2\n30|2|30|2.5|10\n\n\nroundoff\n2\n"));
    Record<CustVc> customer({.Code = "77",
                             .Name = desk::FromUtf8("Öst Ås"),
                             .Contact = "Ann",
                             .Addr1 = "Lane 1",
                             .Addr3 = "123 45 Town",
                             .Phone = "11",
                             .Fax = "12",
                             .OrgNr = "556000-0001",
                             .Country = "SE"});
    StoreRecord(customer);
    invoice(1, 1, 100);
    invoice(2, 3, 40);
    invoice(3, 1, 1, [](InvoiceVc &draft) { draft.OKFlag = 0; });
    invoice(4, 1, 1, [](InvoiceVc &early) { early.TransDate = D(2005, 1, 31); });
  }

  static void invoice(
      int number, std::int16_t kind, const m4val &total, void (*change)(InvoiceVc &) = [](InvoiceVc &) {}) {
    Record<InvoiceVc> invoice;
    *invoice = {.SerNr = number,
                .InvDate = D(2005, 2, 1),
                .CustCode = "77",
                .PayDate = D(2005, 3, 3),
                .Addr0 = "Name",
                .Addr1 = "Road",
                .Addr3 = "City",
                .CustContact = "Bo",
                .PayDeal = "30",
                .OKFlag = 1,
                .CashDiscPrc = kind == 1 ? "2.5"_m : Blank,
                .CashDiscDays = 10,
                .InvType = kind,
                .Comment = "Text",
                .SalesMan = "AL",
                .TransDate = D(2005, 2, 2),
                .Total = total,
                .IntRate = "9.5"};
    if (kind == 3) AddRow(*invoice, {.RowKind = 3, .OrdRow = 1});
    change(*invoice);
    StoreRecord(invoice);
  }
  std::string file(std::int16_t contents = 1, std::string_view numbers = {}) {
    return exported({.rn = 166,
                     .SelText1 = numbers,
                     .SelText3 = "42",
                     .Opt2 = contents,
                     .SeqStart = 8,
                     .sStartDate = D(2005, 2, 1),
                     .sEndDate = D(2005, 2, 28)});
  }
};

TEST_F(FinanceFiles, InSweden) {
  settleIn(Country::sweden);
  invoice(5, 4, 7, [](InvoiceVc &foreign) { foreign.CurncyCode = "EUR"; });
  invoice(6, 1, 1, [](InvoiceVc &invoice) { invoice.CustCode = "GONE"; });
  std::string customer =
      Records(80, {"5000420000000077\x99ST \x8FS_24_ANN", "6000420000000077", "7000420000000077LANE 1_24_12345TOWN",
                   "8000420000000077000000102503000SEK5560000001"});
  customer.resize(4 * 82);
  EXPECT_EQ(file(), customer + customer + customer +
                        Records(80, {"1050305000420001FA0000000000000000SEK 0000000077000000100000010000050201050303",
                                     "1050305000420001FA0010000000010000SEK BUNTSUMMA",
                                     "1050305000420002FA0000000000000000EUR 0000000077000000500000000700050201050303",
                                     "1050305000420002FA0010000000000700EUR BUNTSUMMA",
                                     "1050305000420003KN0000000000000000SEK 0000000077000000200000004000050201050303",
                                     "1050305000420003KN0010000000004000SEK BUNTSUMMA"}));
  EXPECT_THAT(shownMessages,
              ElementsAre(ShownMessage{msg::InvoicesLeftOut, "6 (the customer is missing); 3 (not approved)"}));

  auto known = Find<CustVc>("77");
  known->Name = desk::FromUtf8("Café Ørn");
  StoreRecord(known);
  EXPECT_THAT(file(1, "1"), HasSubstr("CAF\x90 \x9DRN")) << "in the characters of DOS, like the rest";

  const DbUpdate hold;
  for (int number = 100; number < 1100; number++) invoice(number, 1, 1);
  EXPECT_THAT(file(1, "100:1099"),
              AllOf(HasSubstr("0001FA9990000000099900SEK BUNT"), HasSubstr("0002FA0010000000000100SEK BUNT")));
}

TEST_F(FinanceFiles, InNorway) {
  settleIn(Country::norway);
  runFailed = false;
  EXPECT_EQ(file(1, "3"), "");
  EXPECT_THAT(std::exchange(shownMessages, {}), ElementsAre(ShownMessage{msg::InvoicesNotApproved, "3"}));
  EXPECT_FALSE(runFailed) << "the file has all that can be sent";
  EXPECT_EQ(
      file(0, "1"),
      Records(
          213,
          {"K94090042000000077556000-0001\x99st \x8Fs_29__20_Lane 1_24__4_12345 Town_13_Ann_17_11_10_Sweden_14_SE"}));
  EXPECT_EQ(file(),
            Records(128, {"10042000000077000000010502010503030000001000001025_8_Text_36_AL_12_00000010000",
                          "90042000000077000000020502010503030000000400000000001_5_Text_36_AL_12_00000004000"}));
}

TEST_F(FinanceFiles, InFinland) {
  settleIn(Country::finland);
  file();
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::NoBankFileFormat}));

  settleIn(Country::finland, {.FormatKind = 1, .RefPrefix = "42"});
  invoice(5, 1, 7, [](InvoiceVc &foreign) { foreign.CurncyCode = "USD"; });
  const TimeOfDay now = M4GetTime();
  const auto zeros = [](int count) { return std::string(count, '0'); };
  const std::string company = "1234567-8_8_050305" + PStrPadLeft(IntToText(now.hour * 100 + now.minute), '0', 4).str(),
                    customer = "KRFL1000042000077_4_5560000001\x99st \x8Fs_54_Lane 1_14_123 45 "
                               "Town_9_11_11_Bo_41_12_11_SEEUR0095000000000Sweden",
                    end = "0000_30_000000_10_Road_16_City_16_Bo_28_11_11_Name_26_050201Sweden";
  EXPECT_EQ(file(), Records(400, {"KRFL0" + company + "000042EURMR\x8Fre AB_24_000008", customer,
                                  "KRFL3000042000077_4_0000000001050201EUR05020201000000010000050303050211" +
                                      zeros(18) + "_12_000000000250" + zeros(36) + "_24_1000_2_0000000000" + end,
                                  customer,
                                  "KRFL3000042000077_4_0000000002050201EUR05020202000000004000050303" + zeros(24) +
                                      "_12_" + zeros(48) + "_24_0000_2_0000000001" + end,
                                  "KRFL9" + company +
                                      "000002"
                                      "0000010000000010000"
                                      "0000010000000004000" +
                                      zeros(38)}));
  EXPECT_EQ(Settings<BankFileBlock>().DaySeq, 8);
  invoice(6, 1, 7, [](InvoiceVc &marked) { marked.CurncyCode = "EUR"; });
  EXPECT_THAT(file(1, "6"), HasSubstr("0000000006050201EUR"));
  auto atHome = Find<CustVc>("77");
  atHome->Country.clear();
  StoreRecord(atHome);
  EXPECT_THAT(file(1, "6"), HasSubstr("FIEUR0095"));
}

// The finance company asks customers for the money, so invoices that are paid or written off are not sent. An invoice
// with a credit note is sent with it, so that both can be set off. A credit note is also sent if its invoice was sent
// in an earlier month.
TEST_F(FinanceFiles, HaveNoInvoicesThatNobodyOwes) {
  settleIn(Country::norway);
  import(AsFile("betsatt1\nB|1930\n"));
  const auto credit = [](int number, int invoiceNumber) {
    Record<InvoiceVc> note = Find<InvoiceVc>(2);
    note->SerNr = number;
    note.rows()[0].OrdRow = invoiceNumber;
    note.id = NoRecord;
    StoreRecord(note);
  };
  const auto open = [](int number, const m4val &left) {
    Record<OpenInvVc> owed(OpenInvVc{.InvNr = number, .OpenVal = left, .CustCode = "77"});
    StoreRecord(owed);
  };
  const auto received = [](int invoiceNumber, const m4val &sum, std::int16_t kind) {
    Record<ReceiptVc> receipt(ReceiptVc{.SerNr = invoiceNumber, .OKFlag = 1});
    AddRow(*receipt, {.RowKind = 1, .InvNr = invoiceNumber, .RecVal = kind == 1 ? sum : 0});
    if (kind != 1) AddRow(*receipt, {.RowKind = kind, .InvNr = invoiceNumber, .RecVal = sum});
    StoreRecord(receipt);
    Record<CustHistVc> entry(
        CustHistVc{.DocNr = invoiceNumber, .IVNr = invoiceNumber, .EntryKind = 1, .CustCode = "77"});
    StoreRecord(entry);
  };
  invoice(10, 2, 100); // in cash, with its credit note
  credit(11, 10);
  invoice(12, 1, 100); // paid
  received(12, 100, 1);
  invoice(13, 1, 100); // paid too much
  received(13, 101, 1), open(13, -1);
  invoice(14, 1, 100); // paid in part
  received(14, 40, 1), open(14, 60);
  invoice(15, 1, 100); // written off
  received(15, 100, 6);
  credit(16, 15);
  credit(17, 14);
  credit(18, 4); // its invoice is of an earlier month, and was paid since
  received(4, 1, 1);
  std::vector<std::string> numbers;
  std::istringstream lines(file());
  for (std::string line; std::getline(lines, line) && line.size() > 1;) numbers.push_back(line.substr(20, 2));
  EXPECT_THAT(numbers, ElementsAre("01", "02", "14", "17", "18"));
}

} // namespace
