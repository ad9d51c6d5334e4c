// The machine that the program runs on: clock, other programs, printer ports.
#pragma once

#include "desk/desktop.h"

namespace desk {

// A printer port such as LPT1 is a file with this name in the folder ports/ of the program's folder. The file is a link
// to a device, or a program that reads the data, such as a script with `exec lp -d receipts -o raw`. Without such a
// file, LPT1 is /dev/lp0, and COM1 is /dev/ttyS0.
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
