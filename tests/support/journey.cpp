/*
 * Runs the whole program inside the test process, alone or as the client of a server in a second
 * process. The test and the program take turns with one database file: work() closes it, lets the
 * program or the server open it, and opens it again for the test afterwards. The program keeps its
 * state in globals that outlive a run here, so CloseAndForget clears them before each run and at
 * both ends of a test.
 */
#include "support/journey.h"

#include "app/program.h"
#include "app/wiring.h"
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "database/records/rules.h"
#include "exchange/company.h"
#include "exchange/import/import.h"
#include "support/paths.h"
#include "windows/window/events.h"
#include "windows/window/window.h"
#include "windows/window/windowrecord.h"

namespace {

// Closes the company and removes all rules: the next start of the program in this process adds them again.
void CloseAndForget() {
  if (DatabaseIsOpen()) CloseAllWindowsAndDb();
  for (Window window = 1; window <= LastWindow; window++) CloseWindowSlot(window);
  FreeClosedRecords();
  ForgetRules();
  ForgetWindowRules();
  runMode = RunMode::standalone;
  CurrentSession() = {};
  messageReceiver = {};
}

// The client's sockets. Before each message, they set the server's clock to the time of the simulated machine.
class ClientSockets : public desk::Sockets {
public:
  ClientSockets(desk::SimulatedDesktop &screen, ServerProcess &server)
      : Sockets(screen.loop), screen_(screen), server_(server) {
    screen.loop.realSockets = this;
  }
  ~ClientSockets() override { screen_.loop.realSockets = nullptr; }

  long write(desk::SocketId socket, desk::Bytes data) override {
    server_.setClock(screen_.machine.now());
    return Sockets::write(socket, data);
  }

private:
  desk::SimulatedDesktop &screen_;
  ServerProcess &server_;
};

} // namespace

Journey::Journey() {
  EXPECT_EQ(LoadLanguage(), "");
  CloseAndForget();
  JoinTables();
}

Journey::~Journey() { CloseAndForget(); }

void Journey::makeCompany() {
  // copy() throws if the target exists, so this can be done once in a test. remakeCompany
  // therefore relies on the copy made here.
  std::filesystem::copy(SourceFile("company/DEFAULT.TXT"), screen.folder / "DEFAULT.TXT");
  ASSERT_TRUE(MakeCompany(database));
}

void Journey::makeDemo() {
  makeCompany();
  currentRun = {};
  ASSERT_TRUE(ImportTextFile(SourceFile("company/DEMO.TXT")));
}

bool Journey::remakeCompany(const std::filesystem::path &backup) {
  // Closing comes first, as the file is about to be removed and made anew under the same path.
  CloseAllWindowsAndDb();
  std::filesystem::remove(database);
  if (!MakeCompany(database)) return false;
  currentRun = {};
  return ImportTextFile(backup);
}

int Journey::work(Steps steps) {
  CloseAndForget();
  screen.loop.restart();
  screen.loop.next = steps;
  const int result = asClient() ? workAsClient() : RunProgram(database);
  EXPECT_EQ(screen.loop.next.size(), 0u) << "steps were left when the program ended";
  // A run as a client can leave its own mode and session behind. They are reset before the test
  // opens the file directly.
  runMode = RunMode::standalone;
  CurrentSession() = {};
  EXPECT_TRUE(D4OpenDatabase(database) == 0 && InitDatabaseSession());
  return result;
}

int Journey::workAsClient() {
  server.emplace(database, screen.machine.now());
  // The server has to be started before this, as the file names the port that it listens on.
  screen.folder.write("MOTCP.INI", "setuptcp\n127.0.0.1\n" + std::to_string(server->port()) + "\n\n3\n\n");
  ClientSockets sockets(screen, *server);
  // The same desktop as screen.interface, except for the real sockets. It is a local object, so
  // `desktop` must point back to screen.interface before this method returns.
  desk::Desktop connected{screen.loop,  sockets,        screen.machine, screen.windows,
                          screen.menus, screen.dialogs, screen.printers};
  desktop = &connected;
  const int result = RunProgram({});
  desktop = &screen.interface;
  // A step may have stopped the server already.
  if (server->runs()) {
    EXPECT_EQ(server->stop(), 0);
  }
  // The server has to be gone before work() opens the database again. `sockets` lives a little
  // longer, but its destructor uses only the screen.
  server.reset();
  return result;
}

void Journey::logIn(std::string_view user, std::string_view password) {
  screen.type(std::string(user) + "\t\t" + std::string(password) + "\r");
}

std::string Journey::top() { return screen.windows.window(screen.windows.current()).title; }
