#include "desk/machine.h"

#include "desk/charset.h"
#include "desk/paths.h"

#include <cctype>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <termios.h>
#include <thread>
#include <unistd.h>

namespace desk {
namespace {

constexpr int portLimit = 10000; // milliseconds; if a port accepts no data for so long, writing fails

// The device or program behind LPT1 to LPT4 and COM1 to COM4, with or without a colon; empty for other names.
std::filesystem::path NumberedPort(std::string name) {
  if (name.ends_with(':')) name.pop_back();
  for (char &letter : name) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
  if (name.size() != 4 || name[3] < '1' || name[3] > '4') return {};
  const bool parallel = name.starts_with("LPT");
  if (!parallel && !name.starts_with("COM")) return {};
  const std::filesystem::path own = ProgramFolder() / "ports" / name;
  if (access(own.c_str(), F_OK) == 0) return own;
  return (parallel ? "/dev/lp" : "/dev/ttyS") + std::to_string(name[3] - '1');
}

// Returns the file or device for port names other than LPT1 to LPT4 and COM1 to COM4. Empty: the name is not allowed.
std::filesystem::path NamedPort(Bytes name) {
  // A name without a folder means a file in ports/.
  const bool isBare = name.find_first_of("/\\:") == name.npos;
  const std::filesystem::path path = LocalPath(isBare ? "ports\\" + std::string(name) : std::string(name));
  std::error_code error;
  // Only devices, and files in the folders ports/ and drives/, can be printed to. Other files must not be overwritten.
  const bool isPort = LiesBelow(path, ProgramFolder() / "ports") || LiesBelow(path, ProgramFolder() / "drives") ||
                      std::filesystem::is_character_file(path, error);
  return isPort && !IsDatabaseFile(path) ? path : std::filesystem::path();
}

// Printed data can be sent to a device, a file or a program. Returns whether `port` is a program.
bool IsProgram(const std::filesystem::path &port) {
  std::error_code error;
  // Some disks mark every file as executable, so the folder is checked, too.
  return std::filesystem::is_regular_file(port, error) && access(port.c_str(), X_OK) == 0 &&
         LiesBelow(port, ProgramFolder() / "ports");
}

} // namespace

// Without this, the program would be killed when it prints to another program that has already ended.
ThisMachine::ThisMachine() { std::signal(SIGPIPE, SIG_IGN); }

// ---- clock ---------------------------------------------------------------------------------------------------------

std::tm ThisMachine::now() {
  const std::time_t time = std::time(nullptr);
  std::tm parts{};
  localtime_r(&time, &parts);
  return parts;
}

long ThisMachine::clock() {
  const auto time = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(time).count();
}

void ThisMachine::sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

// ---- files ---------------------------------------------------------------------------------------------------------

std::filesystem::path ThisMachine::localPath(Bytes name) { return LocalPath(name); }

long ThisMachine::freeKilobytes(const std::filesystem::path &folder) {
  std::error_code error;
  const auto space = std::filesystem::space(folder, error);
  return error ? 0 : static_cast<long>(space.available / 1024);
}

// ---- programs and ports --------------------------------------------------------------------------------------------

// Starts another program, with `input` as its standard input and the folder of this program as its current folder.
// Returns 0, or the system's error.
int ThisMachine::spawn(const std::vector<std::string> &words, int input) {
  std::erase_if(children_, [](int child) { return waitpid(child, nullptr, WNOHANG) != 0; });
  std::vector<char *> arguments;
  for (const std::string &word : words) arguments.push_back(const_cast<char *>(word.c_str()));
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addchdir_np(&actions, ProgramFolder().c_str());
  posix_spawn_file_actions_adddup2(&actions, input, STDIN_FILENO);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  // The started program continues when this one ends. It handles SIGPIPE as usual, although this program ignores it.
  sigset_t blocked, ignored;
  sigemptyset(&blocked);
  sigemptyset(&ignored);
  sigaddset(&ignored, SIGPIPE);
  posix_spawnattr_setsigmask(&attributes, &blocked);
  posix_spawnattr_setsigdefault(&attributes, &ignored);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSID);

  pid_t child = 0;
  const int error = posix_spawnp(&child, arguments[0], &actions, &attributes, arguments.data(), environ);
  if (error == 0) children_.push_back(child);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  return error;
}

bool ThisMachine::startProgram(Bytes commandLine, int &error) {
  const std::vector<std::string> words = SplitCommandLine(ToUtf8(commandLine));
  const int nothing = open("/dev/null", O_RDONLY | O_CLOEXEC);
  error = words.empty() ? ENOENT : spawn(words, nothing);
  close(nothing);
  return error == 0;
}

int ThisMachine::openPort(Bytes name) {
  constexpr int flags = O_WRONLY | O_TRUNC | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;
  const std::filesystem::path numbered = NumberedPort(ToUtf8(name)),
                              path = numbered.empty() ? NamedPort(name) : numbered;
  if (IsProgram(path)) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return -1;
    const int failure = spawn({path.string()}, ends[0]);
    close(ends[0]);
    if (failure == 0 && fcntl(ends[1], F_SETFL, O_NONBLOCK) == 0) return ends[1];
    close(ends[1]);
    return -1;
  }
  const int port = open(path.c_str(), numbered.empty() ? flags | O_CREAT : flags, 0666);
  termios line;
  if (port >= 0 && tcgetattr(port, &line) == 0) { // a serial line: switches off all conversion of characters
    cfmakeraw(&line);
    tcsetattr(port, TCSANOW, &line);
  }
  return port;
}

bool ThisMachine::writePort(int port, Bytes data) {
  while (!data.empty()) {
    const ssize_t written = write(port, data.data(), data.size());
    if (written > 0) {
      data.remove_prefix(static_cast<std::size_t>(written));
    } else if (written < 0 && errno == EAGAIN) {
      pollfd wait{port, POLLOUT, 0};
      if (poll(&wait, 1, portLimit) == 0) return false;
    } else if (written == 0 || errno != EINTR) {
      return false;
    }
  }
  return true;
}

void ThisMachine::closePort(int port) {
  if (port >= 0) close(port);
}

} // namespace desk
