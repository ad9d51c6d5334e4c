// A server whose database was made by the other kind of machine: big-endian, and with other characters.
#include "database/records/database.h"
#include "database/records/records.h"
#include "exchange/import/import.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "support/callers.h"
#include "support/foreignfile.h"
#include "support/journey.h"
#include "support/paths.h"
#include "support/values.h"
#include "windows/jobs/jobs.h"

#include <gmock/gmock.h>

using namespace std::string_literals;

namespace {

class BytesCaller : public Caller {
public:
  using Caller::Caller;
  std::string ask(std::string_view request, std::size_t size) { return write(request), take(size); }
};

class ForeignServer : public Journey {
protected:
  ForeignServer() {
    screen.folder.write("COMPANY.ODB", EmptyForeignFile());
    EXPECT_TRUE(D4OpenDatabase(database) == 0 && InitDatabaseSession() && foreignFile);
    for (const char *file : {"company/DEFAULT.TXT", "company/DEMO.TXT"})
      currentRun = {}, ImportTextFile(SourceFile(file));
  }

  std::string generalLedger() {
    screen.dialogs.files.push_back("OUT.TXT");
    StartReport({.Media = Medium::textFile,
                 .rn = 6,
                 .SerFrom = -1,
                 .SerTo = -1,
                 .sStartDate = D(2026, 1, 1),
                 .sEndDate = D(2026, 12, 31)});
    return screen.folder.read("OUT.TXT");
  }
};
INSTANTIATE_TEST_SUITE_P(, ForeignServer, testing::Values(JourneyWay::asClient), testing::PrintToStringParamName());

TEST_P(ForeignServer, SpeaksItsOwnOrderAndGivesAClientWhatItHas) {
  const auto invoice = FindLast(InvoiceVc::By::CustCode, Str<20>("1003"));
  const std::string ledger = generalLedger();
  ASSERT_GT(ledger.size(), 500u);
  work({[&] { logIn("demo", "demo"); },
        [&] {
          const auto told = Find<InvoiceVc>(invoice->SerNr);
          EXPECT_TRUE(told->InvDate == invoice->InvDate && told->Total == invoice->Total);
          EXPECT_TRUE(std::ranges::equal(told.rows(), invoice.rows(), [](const auto &a, const auto &b) {
            return a.RowKind == b.RowKind && a.ArtCode == b.ArtCode && a.Sum == b.Sum;
          }));
          EXPECT_TRUE(generalLedger() == ledger);
          auto customer = Find<CustVc>("1003");
          customer->Name = "Bj\xF6rk";
          EXPECT_EQ(UpdateRecord(customer), 0);

          BytesCaller workstation(server->port()), shop(server->textPort());
          const std::string login = workstation.ask("\1\1\x12\0\0\0\0\0\0\0\x0F\0\1\0\1A\1\0"s, 28);
          ASSERT_EQ(login.substr(16, 2), "\0\0"s) << "the kind of the database";
          const std::string session(login.rend() - 22, login.rend() - 18);
          EXPECT_EQ(workstation.ask("\0\0\0\0\0\x0E"s + session + "\0\0\0\1"s, 20),
                    "\0\0\0\0\0\x14\0\0\0\0\xFF\xFF\0\0\xFF\xFF\0\0\x0C\xA1"s);
          EXPECT_EQ(shop.ask("\0\0\0\x0DLOGOUT\rT\r"s, 16), "\0\0\0\x10T\t\r-1\t\t\r\t\r\0\0"s);
        }});
  EXPECT_EQ(Find<CustVc>("1003")->Name, "Bj\xF6rk");
  EXPECT_THAT(screen.dialogs.errors, testing::IsEmpty());
}

} // namespace
