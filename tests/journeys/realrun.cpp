// Runs the real program on a virtual X server, and types with xdotool, as a user does on a keyboard. The test
// runs alone, and as the client of a server.
#include "database/records/records.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "support/company.h"
#include "support/journey.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;

// The limit is only there to end a test that has failed: a busy machine may take long for anything.
bool Eventually(const std::function<bool()> &holds, std::chrono::seconds limit = 90s) {
  for (const auto end = std::chrono::steady_clock::now() + limit; std::chrono::steady_clock::now() < end;) {
    if (holds()) return true;
    std::this_thread::sleep_for(20ms);
  }
  return false;
}

// A shell command in a process of its own, which is killed at the latest when the test ends.
class Process {
public:
  explicit Process(const std::string &command) : id_(fork()) {
    if (id_ != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
    _exit(127);
  }
  ~Process() { end(SIGKILL); }
  Process(const Process &) = delete;

  bool hasEnded() { return ended_ = ended_ || waitpid(id_, &status_, WNOHANG) != 0; }
  bool hasSucceeded() { return hasEnded() && status_ == 0; }
  void end(int signal) {
    if (!hasEnded() && kill(id_, signal) == 0) ended_ = waitpid(id_, &status_, 0) != 0;
  }

private:
  pid_t id_;
  int status_ = -1;
  bool ended_ = false;
};

class RealRun : public testing::TestWithParam<JourneyWay> {
protected:
  void SetUp() override {
    std::filesystem::copy(SourceFile("company/DEFAULT.TXT"), screen.folder / "DEFAULT.TXT");
    ASSERT_TRUE(run("'" + BuiltFile("newcompany") + "' DEMO.ODB '" + SourceFile("company/DEMO.TXT") + "'"));
    if (GetParam() == JourneyWay::asClient) {
      company.emplace(screen.folder / "DEMO.ODB");
      screen.folder.write("MOTCP.INI", "setuptcp\nlocalhost\n" + std::to_string(company->port()) + "\n\n3\n");
    }
    server.emplace(here() + "exec Xvfb -displayfd 3 -screen 0 1280x800x24 -nolisten tcp -noreset 3>display 2>errors");
    Eventually([&] { return server->hasEnded() || screen.folder.read("display").ends_with('\n'); });
    ASSERT_FALSE(server->hasEnded()) << screen.folder.read("errors");
    // The leak check is off, as the X libraries never free some of their memory.
    program.emplace(onDisplay() + "QT_QPA_PLATFORM=xcb ASAN_OPTIONS=detect_leaks=0 exec '" + BuiltFile("ovrin") +
                    "' \"$PWD/DEMO.ODB\"");
    ASSERT_TRUE(showsWindows(1));
    ASSERT_TRUE(run(onDisplay() + "xdotool windowfocus --sync $(cat windows)"));
  }
  void TearDown() override {
    program.reset();
    if (server) server->end(SIGTERM); // so that it can remove its socket
    CloseAllWindowsAndDb();
  }

  // Types a text, in which a new line stands for Enter. The program may be slower than the typing, as no key is lost.
  void type(const std::string &text) {
    screen.folder.write("typed", text);
    EXPECT_TRUE(run(onDisplay() + "tr '\\n' '\\r' <typed | xdotool type --delay 2 --file -"));
  }
  void press(const std::string &keys) { EXPECT_TRUE(run(onDisplay() + "xdotool key --delay 2 " + keys)); }
  // Chooses a line of a menu by its keys. An open menu is a window of its own and takes all keys, so the test has to
  // wait until it is open, and then until it is closed.
  void choose(const std::string &menu, const std::string &line, int windowsAfterwards = 1) {
    press("alt+" + menu);
    ASSERT_TRUE(showsWindows(2)) << "menu " << menu;
    press(line);
    ASSERT_TRUE(showsWindows(windowsAfterwards)) << "a message may be shown";
  }
  bool showsWindows(int count, std::chrono::seconds limit = 90s) const {
    const auto areThere = [&] {
      run(onDisplay() + "xdotool search --onlyvisible --maxdepth 1 --class ovrin >windows 2>/dev/null");
      return std::ranges::count(screen.folder.read("windows"), '\n') == count;
    };
    return Eventually(areThere, limit);
  }

  TestDesktop screen; // for its folder, and to read the file afterwards
  std::optional<Process> server, program;
  std::optional<ServerProcess> company; // the server, when the program is a client

private:
  std::string here() const { return "cd '" + screen.folder.path().string() + "' && "; }
  std::string onDisplay() const { return here() + "export DISPLAY=:$(cat display) && "; }
  bool run(const std::string &command) const { return std::system((here() + command).c_str()) == 0; }
};
IN_BOTH_WAYS(RealRun);

TEST_P(RealRun, ACustomerAndHisInvoiceAreEnteredByKeyboardAlone) {
  type("demo\t\tdemo\n");
  const char *log = company ? "server/ovrin.log" : "ovrin.log";
  ASSERT_TRUE(Eventually([&] { return screen.folder.read(log).find("DEMO: Logged in") != std::string::npos; }));
  // The menus are disabled until the client has the answer to its login, and a menu key that comes too early is lost.
  // So Alt+M is pressed until the menu is open. Escape closes a menu that an earlier try has opened late.
  ASSERT_TRUE(Eventually([&] { return press("Escape alt+m"), showsWindows(2, 3s); }));
  press("l"); // sales ledger
  ASSERT_TRUE(showsWindows(1));

  press("ctrl+r Escape");
  ASSERT_NO_FATAL_FAILURE(choose("f", "r")); // opens a list, which selects what is typed
  type("customers\n");
  press("ctrl+n");
  type("3001\nVinterlant");
  press("BackSpace");
  type("d AB\n");
  press("shift+Return ctrl+F4");

  press("ctrl+1 ctrl+n"); // invoices
  type("2026-02-03\n300");
  press("ctrl+Return Return"); // opens the list of customers, and takes him from it
  type("\n\ntent3\n2\nsocks\n5\n");
  press("shift+Return");

  ASSERT_NO_FATAL_FAILURE(choose("f", "x", 0));
  ASSERT_TRUE(Eventually([&] { return program->hasEnded(); }));
  EXPECT_TRUE(program->hasSucceeded());
  EXPECT_TRUE(!company || company->stop() == 0);

  ASSERT_EQ(LoadDefinitions(FindLanguageFile(BuiltFile(""))), "");
  runMode = RunMode::standalone;
  ASSERT_EQ(D4OpenDatabase(screen.folder / "DEMO.ODB"), 0);
  ASSERT_TRUE(InitDatabaseSession());
  EXPECT_EQ(Find<CustVc>(Str<20>("3001"))->Name, "Vinterland AB");
  const auto invoice = FindLast(InvoiceVc::By::CustCode, Str<20>("3001"));
  ASSERT_TRUE(invoice);
  EXPECT_EQ(invoice->InvDate, (tLongDate{3, 2, 2026}));
  ASSERT_EQ(invoice.rows().size(), 2u);
  EXPECT_EQ(invoice.rows()[0].ArtCode, "TENT3");
  EXPECT_EQ(invoice.rows()[1].Quant, m4val(5));
}

} // namespace

TEST(ProgramFolder, FollowsTheProjectWhereTheUserHasChangedNothing) {
  const TestFolder home;
  const auto install = [&] {
    return std::system(("cd '" + SourceFile("") + "' && tools/install '" + home.path().string() + "'").c_str()) == 0;
  };
  ASSERT_TRUE(install());
  const std::string defaults = home.read("DEFAULT.TXT"), language = home.read("LOENG.WIN");
  EXPECT_FALSE(defaults.empty() || language.empty());
  home.write("LOENG.WIN", language.substr(0, language.size() / 2)); // the disk was full
  home.write("DEFAULT.TXT", "an older one");
  home.write(".installed/DEFAULT.TXT", "an older one");
  ASSERT_TRUE(install());
  EXPECT_TRUE(home.read("LOENG.WIN") == language);
  EXPECT_TRUE(home.read("DEFAULT.TXT") == defaults);
  home.write("DEFAULT.TXT", "his own");
  home.write("LOENG.WIN", home.read(".installed/small.WIN")); // the small edition's file is updated, too
  ASSERT_TRUE(install());
  EXPECT_TRUE(home.read("LOENG.WIN") != language);
  EXPECT_EQ(home.read("DEFAULT.TXT"), "his own");
}
