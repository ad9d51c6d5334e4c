#include "desk/machine.h"
#include "support/folder.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

using desk::ThisMachine;

namespace {

// What a program that was started writes there, once it has.
std::string Written(const TestFolder &folder, std::string_view name) {
  for (int i = 0; i < 500 && folder.read(name).empty(); i++) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  return folder.read(name);
}

void WriteProgram(const TestFolder &folder, std::string_view name, std::string_view script) {
  std::filesystem::permissions(folder.write(name, "#!/bin/sh\n" + std::string(script)),
                               std::filesystem::perms::owner_all);
}

} // namespace

TEST(ThisMachine, StartsProgramsInItsFolderWithoutAShell) {
  const TestFolder folder;
  WriteProgram(folder, "till", "echo \"$1|$2\" > told.tmp && mv told.tmp told\n");
  ThisMachine machine;
  int error = 0;
  EXPECT_TRUE(machine.startProgram((folder / "till").string() + " \"a b\" ;touch", error));
  EXPECT_EQ(Written(folder, "told"), "a b|;touch\n");
  EXPECT_FALSE(machine.startProgram("no-such-program", error));
  EXPECT_NE(error, 0);
}

TEST(ThisMachine, PortsAreFilesDevicesOrPrograms) {
  const TestFolder folder;
  WriteProgram(folder, "ports/LPT2", "cat > paper.tmp && mv paper.tmp paper\n");
  WriteProgram(folder, "ports/LPT3", "exit 0\n");
  folder.write("ports/COM1", "");
  ThisMachine machine;
  const std::string page(200'000, 'x'); // more than a pipe holds
  const auto print = [&](std::string_view name) {
    const int port = machine.openPort(name);
    const bool written = port >= 0 && machine.writePort(port, page);
    machine.closePort(port);
    return written;
  };
  EXPECT_TRUE(print("com1:"));
  EXPECT_EQ(folder.read("ports/COM1"), page);
  EXPECT_TRUE(print("LPT2"));
  EXPECT_EQ(Written(folder, "paper"), page);
  EXPECT_FALSE(print("LPT3")); // ends without reading
  EXPECT_FALSE(print("LPT4")); // there is none
  EXPECT_TRUE(print("OUT.TXT"));
  EXPECT_EQ(folder.read("OUT.TXT"), page);
}
