// A server in a process of its own, on a free port of this machine, for as long as the object lives. Its program folder is
// `server` beside the database, which nobody else may have open.
#pragma once

#include <ctime>
#include <filesystem>
#include <string>

class ServerProcess {
public:
  explicit ServerProcess(const std::filesystem::path &database); // build/ovrin, without a display
  // A copy of this process runs the program, so it knows the reports and requests that a test has added. Its clock stands
  // at what setClock told last.
  ServerProcess(const std::filesystem::path &database, const std::tm &now);
  ~ServerProcess();
  ServerProcess(const ServerProcess &) = delete;

  bool runs() const { return process_ > 0; } // until it is stopped or killed
  int port() const { return port_; }
  int textPort() const { return std::stoi(greeting_.substr(greeting_.rfind("port ") + 5)); }
  const std::string &greeting() const { return greeting_; } // what it said when it began
  void setClock(const std::tm &now) { *clock_ = now; }
  long kilobytes() const; // of memory that are its own
  int stop();             // as with Ctrl+C; the answer is its exit code, -1 when it crashed
  void kill();

private:
  bool isChild(const std::filesystem::path &database);
  int wait();

  int process_ = 0, port_ = 0;
  std::string greeting_;
  std::tm *clock_ = nullptr; // in memory that both see
};
