// The first days of a small company outside Sweden. It is set up as the help says, sells, is paid by the reference that
// its invoice prints, and pays a supplier.
#include "blocks/CompanyBlock.h"
#include "blocks/PayModesBlock.h"
#include "recount.h"
#include "registers/OpenInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/SuppPayVc.h"
#include "unusualcompany.h"
#include "values/Country.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

class FirstDays : public UnusualCompany {
protected:
  // Sets the company up as the help on a new company says under "Outside Sweden".
  void settleIn(std::int16_t country, std::string_view currency, const std::string &bankAccount) {
    screen.machine.setClock(2026, 3, 2);
    makeCompany();
    CompanyBlock company = Settings<CompanyBlock>();
    company.CountryCode = country;
    company.BankAccount = bankAccount;
    company.BankCustNr = "987";
    StoreSettings(company);
    EXPECT_EQ(std::exchange(screen.dialogs.errors, {}).size(), 1u) << "its exchange rates are those of Sweden";

    const m4val inKronor = FindLast(ExchRateVc::By::CurncyCode, currency)->ExchRate;
    for (auto &rate : Walk<ExchRateVc>()) {
      rate->ExchRate = M4ValRound(M4ValTimes100(rate->ExchRate) / inKronor, 4);
      EXPECT_EQ(UpdateRecord(rate), 0);
    }
    auto modes = SettingsRows<PayModesBlock>();
    std::vector<PayModesBlock> changed(modes.begin(), modes.end());
    changed[0].PMText = "Bank " + bankAccount;
    StoreBlock(PayModesBlock::number, changed.data(), static_cast<int>(changed.size() * sizeof changed[0]));
  }

  std::string made(RcVc spec) {
    spec.Media = Medium::textFile;
    screen.folder.write("MADE.TXT", "");
    screen.dialogs.files = {"MADE.TXT"};
    spec.rn < 0 ? StartReport(spec) : StartExport(spec);
    return screen.folder.read("MADE.TXT");
  }

  // Sells for 1,000 including VAT. Returns the payment reference on the printed invoice.
  std::string sell(std::string_view currency) {
    enter(Record(CustVc{.Code = "10015", .Name = "Berg Sport", .PayDeal = "30"}));
    enter(Record(ItemVc{.Code = "WORK", .Name = "One hour", .Price = 800, .Group = "SERV"}));
    auto invoice = newFor<InvoiceVc>("10015");
    add(*invoice, "WORK", 1);
    approve(invoice);
    invoice = last<InvoiceVc>();
    RcVc spec =
        ProposedSpecification(*std::ranges::find(TheLanguage().documents, -50, &JobEntry::number), Medium::textFile);
    spec.SelText1 = IntToText(invoice->SerNr);
    const std::string paper = made(spec);
    EXPECT_THAT(paper, AllOf(HasSubstr(invoice->RefStr.str()), HasSubstr(std::string(currency))));
    return PStrRemoveSpaces(invoice->RefStr).str();
  }

  void isPaid(const std::string &bankFile) {
    screen.folder.write("BANK.TXT", bankFile);
    screen.dialogs.files = {"BANK.TXT"};
    StartImport({.rn = 1});
    EXPECT_THAT(screen.dialogs.errors, IsEmpty());
    approve(Find<ReceiptVc>(1));
    EXPECT_EQ(CountRecords(OpenInvVc::number), 0);
    EXPECT_EQ(BalanceOf("1930"), 1000);
  }

  void buy(std::string_view account) {
    enter(Record(
        SupplierVc{.Code = "MILL", .Name = "Mill", .PayTerm = "30", .BankAccount = account, .PurchAcc = "4010"}));
    auto invoice = NewRecord<PurchInvVc>();
    invoice->VECode = "MILL", invoice->VEName = "Mill", invoice->InvoiceNr = "F-7", invoice->BankAccount = account;
    invoice->InvDate = invoice->TransDate = invoice->DueDate = Today(), invoice->InvTotal = 400, invoice->OKFlag = 1;
    AddRow(*invoice, {.RowKind = 1, .Account = "4010", .Sum = 400, .VATCode = "0"});
    enter(invoice);
    auto payment = NewRecord<SuppPayVc>();
    payment->PayMode = "B", payment->TransDate = Today(), payment->ApprovedFlag = 1;
    AddRow(*payment,
           {.RowKind = 1, .InvSerNr = last<PurchInvVc>()->SerNr, .BankAccount = account, .Sum = 400, .VECode = "MILL"});
    enter(payment);
  }
  void theBankHasPaid() {
    EXPECT_THAT(screen.dialogs.errors, IsEmpty());
    const m4val before = BalanceOf("1930");
    approve(last<SuppPayVc>());
    EXPECT_EQ(BalanceOf("1930"), before - 400);
    EXPECT_EQ(BalanceOf("2440"), 0);
  }
};
INSTANTIATE_TEST_SUITE_P(, FirstDays, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(FirstDays, InNorway) {
  settleIn(Country::norway, "NOK", "8601.11.17947");
  const std::string kid = sell("NOK");
  isPaid("NY000010000080800000001\r\nNY09002000100856600000086011117947\r\nNY091030000000102032601031123450" +
         PStrPadLeft("100000", '0', 17).str() + PStrPadLeft(kid, ' ', 25).str() +
         "000000\r\nNY09008800000003\r\nNY000089\r\n");
  buy("1234.56.78901");
  EXPECT_THAT(made({.rn = 142}), AllOf(HasSubstr("BETFOR21"), HasSubstr("12345678901"), HasSubstr("000000000040000")));
  theBankHasPaid();
}

TEST_P(FirstDays, InFinland) {
  settleIn(Country::finland, "EUR", "FI21 1234 5600 0007 85");
  const std::string reference = sell("EUR");
  isPaid("02603020900\r\n312345600000785260302260302ARCHIVE-ID-12345" + PStrPadLeft(reference, '0', 20).str() +
         "BERG SPORT  1J00001000000A \r\n9000001\r\n");
  buy("FI21 1234 5600 0007 85");
  EXPECT_THAT(made({.rn = 142}), AllOf(HasSubstr("LM  1012345600000785Mill"), HasSubstr("000000040000")));
  theBankHasPaid();
}

TEST_P(FirstDays, InEstonia) {
  settleIn(Country::estonia, "EUR", "EE38 2200 2210 2014 5685");
  sell("EUR");
  EXPECT_EQ(BalanceOf("1510"), 1000);
  buy("EE20 2200 2210 2014 5686");
  made({.rn = 142});
  EXPECT_THAT(std::exchange(screen.dialogs.errors, {}), ElementsAre(HasSubstr("bank.ini")));
  std::filesystem::create_directory(screen.folder / "out");
  screen.folder.write("bank.ini", "\n" + (screen.folder / "out/").string() + "\n");
  made({.rn = 142});
  const auto file = std::filesystem::directory_iterator(screen.folder / "out")->path();
  EXPECT_THAT(screen.folder.read("out/" + file.filename().string()),
              AllOf(HasSubstr("FROM ACCOUNT NO: EE382200221020145685"), HasSubstr("AMOUNT: EUR 400.00")));
  theBankHasPaid();
}

// Ovrin writes no payment files for British banks, and says so in a message.
TEST_P(FirstDays, InBritain) {
  settleIn(Country::other, "GBP", "GB29 NWBK 6016 1331 9268 19");
  sell("GBP");
  buy("20-00-00 12345678");
  made({.rn = 142});
  EXPECT_EQ(std::exchange(screen.dialogs.errors, {}).size(), 1u);
  theBankHasPaid();
}

} // namespace
