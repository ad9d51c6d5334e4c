/*
 * Runs a server in a child process, either by executing the built program or by calling RunProgram
 * in a fork of the test. Both constructors go through `isChild`, which returns in both processes:
 * the child goes on to become the server, while the parent waits for its first line of output and
 * takes the port from it. `process_` holds the child's number until `wait` has collected it, and
 * is 0 afterwards, so stopping or killing twice does no harm.
 */
#include "support/serverprocess.h"

#include "app/program.h"
#include "core/services.h"
#include "database/records/rules.h"
#include "database/records/session.h"
#include "desk/screenless/server_desktop.h"
#include "support/paths.h"
#include "windows/window/events.h"

#include <csignal>
#include <fstream>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Keeps a reference and not a copy: the time lies in shared memory, so the server sees a new time
// as soon as the test calls setClock.
class MachineWithClock : public desk::ThisMachine {
public:
  explicit MachineWithClock(const std::tm &clock) : clock_(clock) {}
  std::tm now() override { return clock_; }

private:
  const std::tm &clock_;
};

// Reads up to the newline, or to the end of the output if the server ends earlier; the line may
// then be empty.
std::string FirstLine(int descriptor) {
  std::string line;
  for (char next; read(descriptor, &next, 1) == 1 && next != '\n';) line += next;
  return line;
}

} // namespace

// Forks this process. Returns true in the new process, which has to run the server. In the test's own process, waits
// until the server listens, and returns false.
bool ServerProcess::isChild(const std::filesystem::path &database) {
  const std::filesystem::path home = database.parent_path() / "server";
  std::filesystem::create_directories(home);
  // The temporary stream is closed at the end of this statement, so the file is complete before
  // the server starts.
  std::ofstream(home / "MOTCP.INI") << "setuptcp\n\n\n0\n2\n\n";
  int output[2];
  // Text still waiting in the buffers would be copied by the fork and could be printed twice.
  std::fflush(nullptr);
  if (pipe(output) != 0 || (process_ = fork()) < 0) throw std::runtime_error("no process for a server");
  if (process_ == 0) {
    // Linux kills the server when the thread that forked it ends, so a crashed test leaves no
    // server behind.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    std::signal(SIGPIPE, SIG_IGN); // the parent reads only the first line of the output
    dup2(output[1], STDOUT_FILENO);
    closefrom(STDERR_FILENO + 1); // otherwise the test's connections stay open after it closes them
    setenv("OVRIN_HOME", home.c_str(), 1);
    return true;
  }
  // While this process held the writing end, FirstLine would never see the end of the output of a
  // server that died.
  close(output[1]);
  greeting_ = FirstLine(output[0]);
  close(output[0]);
  const std::size_t told = greeting_.find("port ");
  if (told == std::string::npos) throw std::runtime_error("the server did not start: " + greeting_);
  // Skips the five characters of "port ". From "port 4100, port 4101" this takes 4100, as atoi
  // stops at the comma; textPort takes the last one.
  port_ = std::atoi(greeting_.c_str() + told + 5);
  return false;
}

ServerProcess::ServerProcess(const std::filesystem::path &database) {
  if (!isChild(database)) return;
  for (const char *screen : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"}) unsetenv(screen);
  // Returns only if the program could not be started.
  execl(BuiltFile("ovrin").c_str(), "ovrin", database.c_str(), nullptr);
  _exit(127);
}

ServerProcess::ServerProcess(const std::filesystem::path &database, const std::tm &now) {
  // Must be mapped before the fork: only then do both processes share the memory.
  clock_ = new (mmap(nullptr, sizeof now, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) std::tm(now);
  if (!isChild(database)) return;
  desk::ServerDesktop server;
  MachineWithClock machine(*clock_);
  desk::Desktop own{server.loop,  server.network, machine,        server.windows,
                    server.menus, server.dialogs, server.printers};
  desktop = &own;
  // The fork has copied the test's state, so this and the following lines reset it before the
  // server runs.
  messageReceiver = {};
  CurrentSession() = {};
  ForgetRules(); // RunProgram adds them again
  ForgetWindowRules();
  // _exit skips the destructors and exit functions that were copied from the test.
  _exit(RunProgram(database, true));
}

ServerProcess::~ServerProcess() {
  kill();
  if (clock_) munmap(clock_, sizeof *clock_);
}

int ServerProcess::wait() {
  int status = 0;
  // The number is cleared at once, so that no later signal reaches another process that has been
  // given the same number.
  waitpid(std::exchange(process_, 0), &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

int ServerProcess::stop() { return process_ > 0 && ::kill(process_, SIGINT) == 0 ? wait() : -1; }

void ServerProcess::kill() {
  if (process_ > 0 && ::kill(process_, SIGKILL) == 0) wait();
}

// Finds the word "RssAnon:" and returns the number after it, which Linux gives in kB. The result
// is 0 if the server has ended.
long ServerProcess::kilobytes() const {
  std::ifstream status("/proc/" + std::to_string(process_) + "/status");
  for (std::string word; status >> word;)
    if (long size; word == "RssAnon:" && status >> size) return size;
  return 0;
}
