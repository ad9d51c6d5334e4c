// What the program does when the database file of a company is damaged.
#include "exchange/files.h"

#include "messages/Import.h"
#include "messages/Reports.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"

#include <gmock/gmock.h>

namespace {

class Damage : public testing::Test {
protected:
  Damage() {
    Record<CustVc> customer;
    customer->Code = "ADA";
    StoreRecord(customer);
    Record<InvoiceVc> invoice;
    invoice->Addr0 = "In the first sector";
    StoreRecord(invoice);
    CloseAllWindowsAndDb();
    content = screen.folder.read("COMPANY.ODB");
  }
  void open() { OpenDatabase(screen.folder.write("COMPANY.ODB", content)); }

  TextFiles files;
  TestDesktop &screen = files.company.screen;
  std::string content;
};

TEST_F(Damage, TheNextStartSavesWhatCanBeReadAndEnds) {
  constexpr int damagedFlag = 42;
  content[damagedFlag] = 1;
  for (const auto &[mode, code] : {std::pair(RunMode::standalone, 0), {RunMode::server, 1}}) {
    runMode = mode;
    screen.folder.write("SAVED.TXT", "");
    screen.dialogs.files = {"SAVED.TXT"};
    EXPECT_EXIT(open(), testing::ExitedWithCode(code), "");
    EXPECT_THAT(screen.folder.read("SAVED.TXT"), testing::HasSubstr("ADA"));
    EXPECT_THAT(screen.folder.read("ovrin.log"), testing::Not(testing::HasSubstr("no database is open")));
  }
}

TEST_F(Damage, TheMaintenanceCountsLostLinksAndCutsThem) {
  maintenances.add(DatabaseMaintenances());
  content.replace(content.find("In the first sector") / 512 * 512, 4, "\x01\x01\x01\x70");
  open();
  for (const std::int16_t onlyCheck : {1, 0, 0}) {
    currentRun = {.rn = 26, .RepVariant = onlyCheck};
    RunMaintenance();
  }
  const ShownMessage lost{0, "Links lost = 1"};
  EXPECT_THAT(shownMessages, testing::ElementsAre(lost, lost, ShownMessage{msg::RecordsWereCut, "Invoices 0"},
                                                  ShownMessage{msg::NothingToDo}));
  EXPECT_EQ(Find<InvoiceVc>(0)->Addr0, "In the first sector");
}

} // namespace
