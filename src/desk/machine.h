// The machine that the program runs on: clock, other programs, printer ports.
#pragma once

#include "desk/desktop.h"

namespace desk {

// The port LPT1 is the file ports/LPT1: a link to a device, or a program that reads the data, such as a script with
// `exec lp -d receipts -o raw`. Without this file, it is /dev/lp0.
class ThisMachine : public Machine {
public:
  ThisMachine();
  ThisMachine(const ThisMachine &) = delete;

  static long clock(); // milliseconds since some moment; only for measuring time

  std::tm now() override;
  long milliseconds() override { return clock(); }
  void sleep(int milliseconds) override;
  void beep() override {}
  std::filesystem::path localPath(Bytes name) override;
  long freeKilobytes(const std::filesystem::path &folder) override;
  bool startProgram(Bytes commandLine, int &error) override;
  int openPort(Bytes name) override;
  bool writePort(int port, Bytes data) override;
  void closePort(int port) override;

private:
  int spawn(const std::vector<std::string> &words, int input);

  std::vector<int> children_; // programs that were started and may still run
};

} // namespace desk
