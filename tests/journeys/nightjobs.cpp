// Jobs that run without anybody, on a company that is served.
#include "blocks/AutoActionBlock.h"
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "registers/InvoiceVc.h"
#include "support/journey.h"
#include "support/paths.h"

#include <gmock/gmock.h>

#include <fstream>
#include <sys/wait.h>

namespace {

class NightJobs : public Journey {
protected:
  NightJobs() { makeDemo(); }

  int run(const std::string &secret, const std::string &company, const std::string &job) {
    const std::string command = "cd '" + database.parent_path().string() + "' && OVRIN_HOME=tool " + secret + " '" +
                                BuiltFile("runjob") + "' " + company + " " + job + " 2>said";
    const int status = std::system(command.c_str());
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
  std::string said() { return screen.folder.read("said"); }
};
INSTANTIATE_TEST_SUITE_P(, NightJobs, testing::Values(JourneyWay::asClient), testing::PrintToStringParamName());

TEST_P(NightJobs, BackUpACompanyThatIsServed) {
  CloseAllWindowsAndDb();
  server.emplace(database, screen.machine.now());
  const std::string there = "demo@127.0.0.1:" + std::to_string(server->port()), backup = "export 127 BACKUP.TXT";

  EXPECT_EQ(run("", "COMPANY.ODB", backup), 1);
  EXPECT_THAT(said(), testing::HasSubstr("USER@HOST:PORT"));
  EXPECT_EQ(run("OVRIN_PASSWORD=wrong", there, backup), 1);
  EXPECT_FALSE(std::filesystem::exists(screen.folder / "BACKUP.TXT"));

  screen.folder.write("secret", "demo\n");
  EXPECT_EQ(run("OVRIN_PASSWORD_FILE=secret", there, backup), 0) << said();
  const std::string served = screen.folder.read("BACKUP.TXT");
  EXPECT_EQ(server->stop(), 0);
  EXPECT_EQ(run("", "COMPANY.ODB", backup), 0) << said();
  EXPECT_TRUE(served == screen.folder.read("BACKUP.TXT"));
  EXPECT_GT(served.size(), 100000u);
}

// A script has described a register, and lorries stand in it.
TEST_P(NightJobs, NeverLeaveOutARegisterWithoutAWord) {
  CloseAllWindowsAndDb();
  const auto script = [&](std::string_view section) {
    screen.folder.write("tool/userspec.oal", "ENUM BEGIN LorryVc = 156 END;\nRecordBegin(LorryVc, LorryVc, " +
                                                 std::string(section) +
                                                 ")\nField(Code, ftCode, 5, ffNone)\nMainKey(Code, kaNone)\n"
                                                 "KeySegment(Code)\nRecordEnd\n");
  };
  const auto backUp = [&] { return run("", "COMPANY.ODB", "export 127 BACKUP.TXT"); };
  screen.folder.write("lorries.txt", "lorries\t\nVOLVO\t\n\n\n");
  script("fakt1"); // that of invoices
  run("", "COMPANY.ODB", "export 131 any.txt");
  EXPECT_THAT(said(), testing::HasSubstr("section fakt1 is also that of InvoiceVc"));
  script("lorries");
  EXPECT_EQ(run("", "COMPANY.ODB", "import 0 lorries.txt"), 0) << said();
  EXPECT_EQ(backUp(), 0) << said();
  EXPECT_THAT(screen.folder.read("BACKUP.TXT"), testing::HasSubstr("lorries\t\r\nVOLVO"));

  for (const char *mistake : {"rabatt1", "fakt1"}) {
    script(mistake);
    EXPECT_EQ(backUp(), 1);
    EXPECT_THAT(said(), testing::HasSubstr("has the name of another one: LorryVc"));
    EXPECT_THAT(screen.folder.read("BACKUP.TXT"), testing::HasSubstr("VOLVO")) << "the earlier one stays";
    EXPECT_THAT(screen.folder.read("BACKUP.incomplete.TXT"), testing::Not(testing::HasSubstr("VOLVO")));
  }
  screen.folder.write("tool/userspec.oal", "");
  EXPECT_EQ(backUp(), 1);
  EXPECT_THAT(said(), testing::HasSubstr("no script describes it here: LorryVc"));
}

// What should be printed with them waits for somebody who has a printer.
TEST_P(NightJobs, ApproveInvoicesWhereNobodyCanChooseAPrinter) {
  RememberedSettings<AutoActionBlock>().PrintInvoice = 1;
  std::vector<std::int32_t> drafts;
  for (int i = 0; i < 2; i++) {
    auto draft = Find<InvoiceVc>(1005);
    DuplicateRecord(InvoiceVc::number, draft.buffer());
    draft.id = NoRecord;
    draft->InvDate = draft->TransDate = {1, 12, 2026};
    ASSERT_EQ(InsertRecord(draft), 0);
    drafts.push_back(draft->SerNr);
  }
  CloseAllWindowsAndDb();
  EXPECT_EQ(run("CUPS_SERVER=/dev/null", "COMPANY.ODB", "maintenance 8"), 0);
  EXPECT_THAT(said(), testing::HasSubstr("There is no printer"));
  ASSERT_EQ(D4OpenDatabase(database), 0);
  for (const std::int32_t number : drafts) {
    EXPECT_TRUE(Find<InvoiceVc>(number)->OKFlag);
    EXPECT_FALSE(Find<InvoiceVc>(number)->PrintFlag);
  }
}

} // namespace
