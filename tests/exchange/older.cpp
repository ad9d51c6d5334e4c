// Sections from older versions that need their own code to be imported, and settings that an import must not change.
#include "blocks/CompanyBlock.h"
#include "blocks/KeyFiguresBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "blocks/ReminderTextBlock.h"
#include "database/records/rules.h"
#include "database/records/session.h"
#include "definitions/passwords.h"
#include "ledger.h"
#include "ledger/door.h"
#include "ledger/records/numbers.h"
#include "messages/Import.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/PriceListVc.h"
#include "registers/PurchInvVc.h"
#include "registers/TransactionVc.h"
#include "registers/UserVc.h"
#include "values/AccessKind.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Older : public testing::Test, protected LedgerFiles {
protected:
  Older() {
    CompanyBlock company = {.Name = "Before", .Fax = "fax", .CountryCode = 5};
    StoreSettings(company);
  }
  void take(std::string_view text) { import(AsFile(text)); }
};

TEST_F(Older, UsersLetNobodyIn) {
  take("anv\nAL|Al|secret|BOSS|Al B|1|2|3\nBE|Be\n");
  const std::string hash = Find<UserVc>("AL")->PassHash.str();
  EXPECT_EQ(Find<UserVc>("AL")->Password, HiddenPassword);
  EXPECT_EQ(Find<UserVc>("BE")->Password, "") << "nobody had to log in";

  take("anv\nal|Alan|other||Al C|1|2|4\nCY|Cy\n\nsalesman\nAL|Alan B|1|2.5\nDI|Di\n\nsigns1\nED|Ed\n|Nobody\n");
  const auto al = Find<UserVc>("AL");
  EXPECT_EQ(al->PassHash.str(), hash);
  EXPECT_EQ(al->AccessGroup, "BOSS");
  EXPECT_EQ(al->UserName, "Alan B");
  EXPECT_EQ(al->PrefInvoiceNr, 4);
  EXPECT_EQ(al->CommPct, "2.5"_m);
  for (const char *code : {"CY", "DI", "ED"}) EXPECT_EQ(Find<UserVc>(code)->PassHash, "!") << code;
  EXPECT_EQ(CountRecords(UserVc::number), 5);
  EXPECT_THAT(shownMessages, IsEmpty());

  AddRules(UserRules());
  CurrentSession().rights = {{.Kind = AccessKind::reportOrExport, .Id = 3, .Level = 0}};
  take("anv\nFI|Fi|known\nAL|Alan C\n");
  EXPECT_FALSE(Exists<UserVc>("FI")) << "he would have had more rights than who brought him";
  EXPECT_EQ(Find<UserVc>("AL")->UserName, "Alan C");
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::MayDoMoreThanUser, "FI"}));
}

TEST_F(Older, SectionsChangeOnlyWhatTheyCarry) {
  take("serier2\n1|1|1|1|1|1|1|C9\n\nartikel2\nPEG|Peg|||||2||||||||\n\n\nremindertext\nold|old\n\n"
       "fakt1\n1|2005-01-05\n\n\n\n\n2|2005-01-05\n\n\n\n\n\n"
       "företag1\nAcme|Lane 1||Town|11|12|556|bank|giro\n\n"
       "serier1\n100\n\n300\n400\n500\n600\n700\n\nlevSR1\n1|2||4|S7|2005-02-01\n\n"
       "påmtext1\n1|Second\n8|Last\n9|None\n\n"
       "price1\nPEG||9|1.125|0.5\nNONE|1\n\nprislista1\nRemark|7|Dealers|1\n\n"
       "påmstat\n1|2|0|2005-03-01\n2|3|0|2005-03-02\n2|1|0|2005-02-01\n");
  EXPECT_THAT(shownMessages, IsEmpty());
  const auto &company = Settings<CompanyBlock>();
  EXPECT_EQ(company.Name.str() + company.Addr3.str() + company.OrgNr.str() + company.PostGiro.str(), "AcmeTown556giro");
  EXPECT_EQ(company.CountryCode, 5);
  const auto &numbers = Settings<LastNumbersBlock>();
  EXPECT_THAT((std::vector{numbers.PrefOrderNr, numbers.PrefShipmentNr, numbers.PrefContractInvNr,
                           numbers.PrefSupplierPaymentNr, numbers.PrefPurchaseInvNr}),
              ElementsAre(100, -1, 700, 2, -1));
  EXPECT_EQ(numbers.LastCustCode.str() + numbers.LastVECode.str(), "C9S7");
  const auto &texts = Settings<ReminderTextBlock>();
  EXPECT_EQ(texts.Level1Text1.str() + texts.Level1Text2.str() + texts.Level3Text3.str(), "SecondLast");
  const auto peg = Find<ItemVc>("PEG");
  EXPECT_THAT((std::vector{peg->Price, peg->CostPrice, peg->ExtraCost}), ElementsAre(2, "1.125"_m, "0.5"_m));
  EXPECT_EQ(CountRecords(ItemVc::number), 1);
  EXPECT_EQ(Find<PriceListVc>("2")->Name, "Dealers");
  EXPECT_EQ(Find<InvoiceVc>(1)->ReminderNr, 2);
  EXPECT_EQ(Find<InvoiceVc>(2)->ReminderNr, 3);
}

TEST_F(Older, ACompanyBringsItsYearWithSeriesAndBalances) {
  take("företag3\nAcme\nLane 1\n\nTown\ndropped\n556|11|12|bank|giro\n0|1|1|1|0\n\nA|B\n0601\n0612\n\n"
       "serier3\n1|1|499|0|Ledger\n2|500|599|0|Trials\n\n"
       "insaldon2\n1910||100|0|0\n1910|OBJ|40\n2440||-30\n1910||-10\n\n"
       "trans3\n7|2006-02-01|Real\n1910|||5\n3010|||-5\n\n500|2006-02-01|Trial\n1910|||9\n3010|||-9\n");
  EXPECT_THAT(shownMessages, IsEmpty());
  EXPECT_EQ(Settings<CompanyBlock>().StatementSign3, 1);
  EXPECT_EQ(Settings<CompanyBlock>().CountryCode, 5);
  EXPECT_EQ(NumberSeriesOf(TransactionVc::number).at(0).ValidTo, D(2006, 12, 31));
  EXPECT_THAT(balances(D(2005, 12, 31)), ElementsAre("1910 90.00", "2440 -30.00"));
  EXPECT_THAT(transactions(), ElementsAre("2006.7 Real"));
  EXPECT_EQ(Find<SimulationVc>(500).rows().size(), 2u);

  take("företag2\nAcme\n\n\n\n\n556\n9907\n0006\n1|99|A\n100|199|B\n\nverserier\n10|1|9|0|Invoices\n");
  EXPECT_EQ(SourceTypeText(FiscalYearHandle(D(2000, 6, 30))), "1999");
  EXPECT_EQ(NumberSeriesOf(TransactionVc::number).size(), 3u);
  EXPECT_EQ(NumberSeriesOf(InvoiceVc::number).at(0).ValidFrom, D(1999, 7, 1));
  EXPECT_EQ(Settings<CompanyBlock>().Fax, "12");
}

TEST_F(Older, RowsOfPurchaseInvoicesJoinOnlyThoseOfTheirFile) {
  const std::string_view file = "lfakthuvud\n1|2005-01-05|125\n2|2005-01-06|25\n\n"
                                "lfaktrader\n1|1|0|4010||Goods|100\n2|3|0|1\n9|1|0|4010\n\n"
                                "cu2\nADA\n\nlfaktrader\n2|1|7|4010||Back|20\n";
  take(file);
  take(file);
  EXPECT_EQ(Find<PurchInvVc>(1).rows().size(), 1u);
  const auto note = Find<PurchInvVc>(2);
  EXPECT_EQ(note->CredInv, 1);
  ASSERT_EQ(note.rows().size(), 2u);
  EXPECT_EQ(note.rows()[1].Sum, 20);
  EXPECT_EQ(note.rows()[1].Excluded, 0);
  EXPECT_THAT(shownMessages,
              ElementsAre(ShownMessage{msg::RowsWithoutInvoice, "1"}, ShownMessage{msg::ExistingRecordsKept, "2"},
                          ShownMessage{msg::RowsWithoutInvoice, "4"}));
}

TEST_F(Older, PurchaseInvoicesWithoutNumberGetTheNextOnes) {
  take("lfakthuvud\n|2005-01-05|125\nS|2005-01-06|25\n1|2005-01-07|50\n|2005-01-08|75\n\nlfaktrader\n1|1|0|4010||Goods|"
       "40\n");
  EXPECT_THAT(shownMessages, IsEmpty());
  std::vector<m4val> totals;
  for (auto &invoice : Walk<PurchInvVc>()) totals.push_back(invoice->InvTotal);
  EXPECT_THAT(totals, ElementsAre(50, 125, 25, 75));
  EXPECT_EQ(Find<PurchInvVc>(1).rows().size(), 1u);
}

TEST_F(Older, FiscalYearsThatDoNotFitAreLeftOut) {
  take("yearcode1\nA|2005-07-01|2006-06-30\nB|2008-12-31|2008-01-01\nC\n2004|2007-01-01|2007-12-31\nD|2006-01-01|2006-"
       "12-31|50\n");
  EXPECT_THAT(shownMessages,
              ElementsAre(ShownMessage{msg::YearsNotImported,
                                       "2005-07-01:2006-06-30, 2007-01-01:2007-12-31, 2008-12-31:2008-01-01, :"}));
  ASSERT_EQ(SettingsRows<FiscalYearsBlock>().size(), 3u);
  EXPECT_NE(FiscalYearHandle(D(2006, 1, 1)), FiscalYearHandle(D(2004, 1, 1)));
}

TEST_F(Older, ShortOrStrayLinesSpoilNoSettings) {
  take("company4\n");
  EXPECT_EQ(Settings<CompanyBlock>().Name, "Before");
  take("company4\nAcme\n\n\n\n\n556|11\n\nnyckel1\nA|Kept|1\n\nnyckel1|7\nB|Stray|2\n");
  EXPECT_EQ(Settings<CompanyBlock>().CountryCode, 5);
  EXPECT_EQ(SettingsRows<KeyFiguresBlock>()[0].Name, "Kept");
  take("wonders\ntb|1\n\nfakt1\nS|2005-01-05\n");
  EXPECT_TRUE(Exists<InvoiceVc>(1)) << "only in a backup would it get no number";
}

} // namespace
