/*
 * Checks where a printed document goes and what arrives there. The fixture sends one small
 * document through the calls from RepDocOpen to RepDocClose, and the tests then look at the jobs
 * of the simulated printers and the text at the simulated ports. The medium is kept in currentRun,
 * which opening a document may change, so it is set anew before each destination. The last test
 * works on a character page directly, without a document.
 */
#include "output/documents.h"

#include "core/userbreak.h"
#include "output/characterpage.h"
#include "output/lineprinter.h"
#include "output/reports.h"
#include "output/reportwindow.h"
#include "support/messages.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

FormBox Box(int top, int left, int bottom, int right) { return {top, left, bottom, right}; }

struct Documents : ReportTest {
  // Asking for a port that does not exist adds an empty one, so the number of ports has to be
  // checked before this is called.
  std::string &port(const std::string &name) { return company.screen.machine.ports[name]; }

  // Prints a page with a text in a frame, and two rows.
  bool print(std::string_view destination, const LinePrinterPage &lines = {}) {
    const StyleVc style{.Font2 = "Serif", .FontSize2 = 14, .FontStyle2 = boldStyle};
    // When the document cannot be opened, no other call may follow, not even the one that closes
    // it.
    if (!RepDocOpen(-36, false, "Invoice 1", destination)) return false;
    RepDocStartPage("1");
    RepDocPageLines(lines);
    RepDocText("Invoice", Box(30, 60, 50, 200), style, {}, alignLeft, false);
    for (int row = 0; row < 2; row++)
      RepDocText(std::to_string(row + 1), Box(100, 300, 120, 400), style, {row, 12}, alignRight, true);
    RepDocFrame(Box(20, 50, 60, 210), 1);
    RepDocLine(Box(70, 50, 70, 210), 1);
    RepDocStamp(1);
    RepDocEndPage();
    RepDocClose();
    return true;
  }
};

TEST_F(Documents, GoWhereTheirDestinationSays) {
  const struct {
    std::string destination;
    int medium;
    std::string port, first;
  } cases[] = {
      {"", Medium::printer, "", ""},         {"P", Medium::printer, "", ""},
      {"0", documentFile, "", ""},           {"LPT2", Medium::linePrinter, "LPT2", ""},
      {"5", Medium::linePrinter, "5", ""},   {"COM1 \\2A\\\\", Medium::linePrinter, "COM1", "\2A"},
      {"10.0.0.7", Medium::printer, "", ""}, // not known: the user's printer
  };
  for (const auto &[destination, medium, port, first] : cases) {
    company.screen.printers.jobs.clear();
    company.screen.machine.ports.clear();
    currentRun = {.Media = Medium::printer};
    EXPECT_TRUE(print(destination));
    EXPECT_EQ(currentRun.Media, medium) << destination;
    EXPECT_EQ(company.screen.printers.jobs.size(), medium == Medium::printer ? 1u : 0u) << destination;
    ASSERT_EQ(company.screen.machine.ports.size(), port.empty() ? 0u : 1u) << destination;
    if (port.empty()) continue;
    // The name port is taken by the loop's variable, so the method needs this->.
    EXPECT_TRUE(this->port(port).starts_with(first + "\r\n")) << destination;
  }
  // A run that replies with text keeps its medium, whatever destination the document names.
  currentRun.Media = replyText;
  print("LPT1");
  EXPECT_EQ(currentRun.Media, replyText);
}

TEST_F(Documents, ArePrintedElementByElement) {
  EXPECT_TRUE(print("P"));
  const auto &job = *company.screen.printers.jobs.back();
  EXPECT_EQ(job.title, "Invoice 1");
  ASSERT_EQ(job.pages.size(), 1u);
  const auto &page = *job.pages[0];
  EXPECT_EQ(page.texts[0].font.face, "Serif");
  EXPECT_TRUE(page.texts[0].font.bold);
  // Both rows have the same box; the second is moved down by 1 * 12.
  EXPECT_EQ(page.find("2")->y - page.find("1")->y, 12);
  // The frame counts as four lines, and the single line is the fifth.
  EXPECT_EQ(page.lines.size(), 5u);
  company.screen.printers.cancel = true;
  EXPECT_FALSE(print("P"));
  EXPECT_TRUE(userBreak);
}

TEST_F(Documents, AreCharactersOnALinePrinter) {
  // Both numbers end in the same column, as they are aligned to the right: 15 + 7 + 75 = 97
  // characters stand before the 1, and 97 spaces before the 2.
  print("KLPT1", {.lines = 6, .formFeed = false});
  // The height of 748 points is 6 lines here, and the width of 485 points is 120 characters.
  EXPECT_EQ(port("LPT1"), std::string(15, ' ') + "Invoice" + std::string(75, ' ') + "1\r\n" + std::string(97, ' ') +
                              "2\r\n\r\n\r\n\r\n\r\n");
  EXPECT_FALSE(printerPort.cashRegister); // otherwise the next report would end like a receipt
  company.screen.machine.brokenPorts = {"LPT1"};
  shownMessages.clear();
  print("LPT1");
  EXPECT_EQ(shownMessages.size(), 1u); // one message, not one for each line
}

TEST(CharacterPages, KeepEveryTextOnThePage) {
  CharacterPage page(10, 3);
  // A place outside the page is moved to its nearest edge, so the text is not lost.
  page.put(-100, -100, 0, CharacterPage::left, "top");
  // At the right edge the text is moved to the left until it fits: 10 columns less 6 letters leave
  // 4 spaces.
  page.put(480, 748, 5, CharacterPage::left, "bottom");
  // A text wider than the page keeps its beginning, even when it is aligned to the right.
  page.put(100, 300, 0, CharacterPage::right, "far too long a text");
  EXPECT_EQ(page.line(0), "top       ");
  EXPECT_EQ(page.line(1), "far too lo");
  EXPECT_EQ(page.line(2), "    bottom");
  page.setLines(4);
  EXPECT_EQ(page.line(3), "          ");
}

} // namespace
