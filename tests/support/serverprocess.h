// A server in a process of its own, on a free port of this machine. It is killed when the object is destroyed. Its
// program folder is `server`, beside the database. No other process may have the database open.
#pragma once

#include <ctime>
#include <filesystem>
#include <string>

class ServerProcess {
public:
  explicit ServerProcess(const std::filesystem::path &database); // runs build/ovrin, without a display
  // Runs the server in a fork of this process, so that it has the reports and requests that the test has added. The
  // server's clock stands still at `now`, until setClock changes it.
  ServerProcess(const std::filesystem::path &database, const std::tm &now);
  ~ServerProcess();
  ServerProcess(const ServerProcess &) = delete;

  bool runs() const { return process_ > 0; } // until it is stopped or killed
  int port() const { return port_; }
  int textPort() const { return std::stoi(greeting_.substr(greeting_.rfind("port ") + 5)); }
  const std::string &greeting() const { return greeting_; } // the first line that the server printed
  void setClock(const std::tm &now) { *clock_ = now; }
  long kilobytes() const; // memory that the server does not share with other processes
  int stop();             // ends the server as Ctrl+C does; returns its exit code, or -1 after a crash
  void kill();

private:
  bool isChild(const std::filesystem::path &database);
  int wait();

  int process_ = 0, port_ = 0;
  std::string greeting_;
  std::tm *clock_ = nullptr; // the server's clock, in memory that both processes share
};
