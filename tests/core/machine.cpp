#include "desk/machine.h"
#include "support/folder.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

using desk::ThisMachine;

namespace {

// Waits until a program that was started has written this file, and returns the content.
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
  const std::string page(200'000, 'x'); // more than fits into a pipe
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
  EXPECT_FALSE(print("LPT3")); // the program ends without reading
  EXPECT_FALSE(print("LPT4")); // no such port
  EXPECT_TRUE(print("OUT.TXT"));
  EXPECT_EQ(folder.read("ports/OUT.TXT"), page);
  std::filesystem::remove(folder / "paper");
  EXPECT_TRUE(print("PORTS\\LPT2")) << "the program gets it in this way, too";
  EXPECT_EQ(Written(folder, "paper"), page);
  EXPECT_TRUE(print("\\dev\\null"));
}

// A user who may change the settings "Printers" can enter any name as a port, for all users. So a port must not lead to
// other files.
TEST(ThisMachine, APortReplacesNoOtherFile) {
  const TestFolder folder;
  std::filesystem::create_directories(folder / "drives/c");
  folder.write("ports/COM1", "");
  const std::string file = folder.write("admin.ini", "secret").string();
  ThisMachine machine;
  for (const std::string &name :
       {file, std::string("\\ADMIN.INI"), std::string("..\\ADMIN.INI"), std::string("PORTS\\..\\ADMIN.INI"),
        std::string("C:\\..\\..\\admin.ini"), std::string("C:?2E?2E/../admin.ini"), std::string("?2E?2E?2Fadmin.ini"),
        std::string("admin.ini")}) {
    machine.closePort(machine.openPort(name));
    EXPECT_EQ(folder.read("admin.ini"), "secret") << name;
  }
  EXPECT_GE(machine.openPort("C:\\LABELS.PRN"), 0);
  EXPECT_TRUE(std::filesystem::exists(folder / "drives/c/LABELS.PRN"));
}
