// Jobs that run without anybody, on a company that is served.
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "registers/UserVc.h"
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

} // namespace
