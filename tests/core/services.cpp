/*
 * Checks the small services around the program: log, error messages, random numbers, names of
 * payment files, the linked program, file dialogs and the printer port. `TestDesktop` stands in
 * for folder, dialogs and machine, so each test prepares files or answers there, calls a service
 * and looks at what was left behind. The user and the server role come from two variables in this
 * file, which the fixture resets before each test.
 */
#include "core/services.h"
#include "core/files.h"
#include "core/needs.h"
#include "support/desktop.h"

#include <gmock/gmock.h>

#include <set>

namespace {

std::string user;
bool server = false;

struct Services : testing::Test {
  TestDesktop screen;
  Services() {
    M4SetToday();
    user = "", server = false;
  }
};

} // namespace

// The services call this function and the next by name, so both are defined outside the unnamed
// namespace, where the linker can find them.
str255 CurrentUserCode() { return user; }
bool RunsAsServer() { return server; }

TEST_F(Services, LogTellsWhenWhoAndWhat) {
  M4Log(0, "started");
  user = "ABC";
  M4Log(1541, "to paper");
  M4Log(0, std::string(300, 'x')); // cut off after 255 characters
  const std::string time = DateTimeText().str();
  // A line has no name while the user is empty. The cut at 255 counts time and user too, but the
  // line end is added after it, so a long entry cannot run into the next one.
  EXPECT_EQ(screen.folder.read("ovrin.log"), time + " started\r\n" + time + " ABC: " + GetLangText(1541).str() +
                                                 " to paper\r\n" +
                                                 (time + " ABC: " + std::string(300, 'x')).substr(0, 255) + "\r\n");
}

TEST_F(Services, ServerShowsNoFailures) {
  M4ErrorLogged("seen");
  server = true;
  M4ErrorLogged("unseen");
  EXPECT_EQ(screen.dialogs.errors, std::vector<std::string>{"seen"});
  EXPECT_THAT(screen.folder.read("ovrin.log"), testing::HasSubstr("unseen"));
}

TEST_F(Services, RandomNumbersStayBelowTheirEnd) {
  std::set<int> drawn;
  // With 1000 evenly spread draws, the chance of missing one of ten values is about 0.9 to the
  // power of 1000, which is practically nothing.
  for (int i = 0; i < 1000; i++) drawn.insert(M4Random(0, 10));
  EXPECT_EQ(drawn, (std::set<int>{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
  for (int i = 0; i < 1000; i++) {
    // The distance between these limits is 4,000,000,000, more than an int holds, so it must not
    // be calculated as an int.
    const int number = M4Random(-2'000'000'000, 2'000'000'000);
    EXPECT_TRUE(number >= -2'000'000'000 && number < 2'000'000'000);
  }
}

TEST_F(Services, PaymentFilesAreNamedByNumberOrClock) {
  EXPECT_EQ(BankOutboxFileName(7), "C:\\HOIUPANK\\UNSENT\\r050305.007");
  // The ending has three characters: 7 is filled up to 007, and of 12345 only the first three
  // digits are kept.
  EXPECT_EQ(BankOutboxFileName(12345), "C:\\HOIUPANK\\UNSENT\\r050305.123");
  const str255 first = BankOutboxFileName(0);
  // With number 0 the name comes from the clock, so two names differ only when a second has passed
  // between them.
  WaitNextSecond();
  EXPECT_THAT(first.str(), testing::MatchesRegex(R"(C:\\MB\\OUT\\[0-9A-F]+\.EEP)"));
  EXPECT_NE(first, BankOutboxFileName(0));
  // The second line of bank.ini replaces the folder of the names made from the clock. Numbered
  // files stay where they were.
  screen.folder.write("bank.ini", "\r\n/srv/bank/out");
  EXPECT_EQ(BankOutboxFileName(7), "C:\\HOIUPANK\\UNSENT\\r050305.007");
  EXPECT_TRUE(BankOutboxFileName(0).view().starts_with("/srv/bank/out\\"));
}

TEST_F(Services, LinkedProgramIsTheFirstLine) {
  StartLinkedProgram();
  EXPECT_TRUE(screen.machine.started.empty());
  screen.folder.write("link.ini", "till --port 3\r\nrm\r\n");
  StartLinkedProgram();
  EXPECT_EQ(screen.machine.started, std::vector<std::string>{"till --port 3"});
  screen.machine.startError = 2;
  StartLinkedProgram();
  EXPECT_EQ(screen.dialogs.lastError(), "Could not start external program. Error code = 2");
}

TEST_F(Services, ChosenFilesFitTheirFields) {
  // One answer is used up per dialog. The first path has 21 characters and is reduced to its file
  // name, while the second has 20 and is kept whole. The 300 characters are refused with an error,
  // and the missing answer is a cancelled dialog.
  screen.dialogs.files = {"C:\\PICTURES\\LOGO1.BMP", "C:\\PICTURE\\LOGO1.BMP", std::string(300, 'x'), std::nullopt};
  EXPECT_EQ(ChooseBmpFile(), str255("LOGO1.BMP"));
  EXPECT_EQ(ChooseBmpFile(), str255("C:\\PICTURE\\LOGO1.BMP"));
  EXPECT_FALSE(ChooseDatabaseFile());
  EXPECT_EQ(screen.dialogs.errors.size(), 1u);
  EXPECT_EQ(screen.dialogs.filters[screen.dialogs.chosenFilter].pattern, "*.ODB");
  EXPECT_FALSE(ChooseSaveFile());
}

TEST_F(Services, PrinterPortTakesBytesUntilItIsClosed) {
  EXPECT_FALSE(PrinterPortWrite("early"));
  EXPECT_TRUE(OpenPrinterPort("LPT1"));
  EXPECT_TRUE(PrinterPortWrite("one\r\n"));
  ClosePrinterPort();
  EXPECT_FALSE(PrinterPortWrite("late"));
  screen.machine.brokenPorts = {"COM1"};
  EXPECT_FALSE(OpenPrinterPort("COM1"));
  EXPECT_EQ(screen.machine.ports["LPT1"], "one\r\n");
}
