// Runs the same reports on every medium (paper, windows, files), and shows what ends a report early.
#include "core/userbreak.h"
#include "messages/Common.h"
#include "messages/Program.h"
#include "messages/Reports.h"
#include "output/reports.h"
#include "output/reportview.h"
#include "output/windowstand.h"
#include "support/messages.h"
#include "texts/SalesJournal.h"

#include <fcntl.h>
#include <sys/resource.h>

#include <csignal>

namespace {

using testing::ElementsAre;
using Body = std::function<void(RcVc &)>;

// Each helper runs a body on one medium and returns what came out, so that a test can compare the
// media. The windows are kept in a global map, which the destructor clears for the next test.
struct Media : ReportTest {
  ~Media() override { standWindows.clear(); }

  std::string memory(const Body &body) {
    run(textInMemory, body);
    return TextInMemory();
  }
  std::string file(const Body &body) {
    company.screen.dialogs.files = {(company.screen.folder / "out.txt").string()};
    run(Medium::textFile, body);
    return company.screen.folder.read("out.txt");
  }
  std::string port(const Body &body) {
    company.screen.machine.ports.clear();
    run(Medium::linePrinter, body);
    return company.screen.machine.ports["LPT1"];
  }
  std::vector<std::string> pages(const Body &body) {
    run(Medium::printer, body);
    std::vector<std::string> pages;
    // reading() gives the texts without rules or positions; a test that needs those looks at the
    // page itself.
    for (const auto &page : company.screen.printers.jobs.back()->pages) pages.push_back(page->reading());
    return pages;
  }
  int window(const Body &body) {
    run(Medium::window, body);
    // The map is sorted by window number, so this is the newest window as long as the numbers
    // rise.
    return standWindows.rbegin()->first;
  }
  std::string shown(int window) { return company.screen.windows.surface(window).reading(); }
};

void Values(RcVc &) {
  const m4val amount("1234567.5");
  Report report("Values");
  // On the line printer four units make one column: 60 becomes column 15, and a right edge at 200
  // ends at column 50.
  report.line().at(0, "text").at(60, Str<20>("field")).at(120, std::int32_t(7)).right(200, std::int16_t(-3));
  // The plain amount gets two decimals, 1234567.50, while ftDec3 gives 1234567.5 without closing
  // zeros. The blank still makes a field, so a file keeps its columns.
  report.line().at(0, tLongDate{5, 3, 2005}).right(200, amount).right(300, {amount, ftDec3}).right(480, m4val::blank());
  report.rule();
  report.line(10);
  // An std::int32_t of -1 comes out as an empty field unless ftLong is given, so of these two the
  // right one alone is printed.
  report.line().label(0, texts::SalesJournal::Title).at(100, std::int32_t(-1)).right(200, {std::int32_t(-1), ftLong});
}

TEST_F(Media, ShowTheSameValues) {
  // A field ends with a tab and a line with a carriage return. The rule leaves no trace; the empty
  // line is the one made by line(10).
  EXPECT_EQ(memory(Values), "text\tfield\t7\t-3\t\r"
                            "2005-03-05\t1234567.50\t1234567.5\t\t\r"
                            "\r"
                            "Sales journal\t\t-1\t\r");
  EXPECT_EQ(company.screen.dialogs.clip, TextInMemory());
  // A file differs from memory in its line ends and in one more empty line after the report. Both
  // leave out the spaces that part the thousands on paper and in windows.
  EXPECT_EQ(file(Values), "text\tfield\t7\t-3\t\r\n"
                          "2005-03-05\t1234567.50\t1234567.5\t\t\r\n"
                          "\r\n"
                          "Sales journal\t\t-1\t\r\n"
                          "\r\n");
  const std::string margin(8, ' ');
  // The head is 120 columns wide without the margin: 6 for the title, 86 blanks and 28 for date
  // and page. A form feed ends the page.
  EXPECT_EQ(port(Values),
            margin + "Values" + std::string(86, ' ') + "Printed 2005-03-05    Page 1\r\n\n" + margin +
                std::string(120, '=') + "\r\n\n" + margin + "text           field          7                 -3\r\n" +
                margin + "2005-03-05                            1 234 567.50              1 234 567.5\r\n" + margin +
                std::string(120, '-') + "\r\n\n" + margin + "Sales journal                                   -1\r\n\f");
  const std::string lines = "text  field  7  -3\n"
                            "2005-03-05  1 234 567.50  1 234 567.5\n"
                            "Sales journal  -1";
  EXPECT_THAT(pages(Values),
              ElementsAre("Values  Printed 2005-03-05    Page 1\n" + lines + "\nOvrin (last page)   Page 1"));
  EXPECT_EQ(shown(window(Values)), "Values  Printed 2005-03-05\n" + lines);
}

// A new line ends the previous one, even if that is still held in a variable.
TEST_F(Media, LinesEndWhenTheNextOneBegins) {
  EXPECT_EQ(memory([](RcVc &) {
              Report report("Lines");
              auto first = report.line();
              first.at(0, "a");
              report.line().at(0, "b");
              auto third = report.line();
              third.at(0, "c").at(60, "d");
              report.rule();
            }),
            "a\t\rb\t\rc\td\t\r");
}

// ---- pages ----------------------------------------------------------------------------------------------------------

Body Lines(int count) {
  return [=](RcVc &) {
    Report report("Lines");
    for (int i = 1; i <= count; i++) report.line().at(0, std::int32_t(i));
  };
}

TEST_F(Media, PagesSayWhichTheyAre) {
  // A page has 792 points: 24 for the foot, 68 for the head, and 15 for each line.
  const auto all = pages(Lines(100));
  // That leaves 700 points, which hold 46 lines, so the pages end with 46, 92 and 100. The foot
  // says that the first page continues and which page is the last; the one between has neither
  // remark.
  ASSERT_EQ(all.size(), 3u);
  EXPECT_TRUE(all[0].starts_with("Lines  Printed 2005-03-05    Page 1\n1\n2\n"));
  EXPECT_TRUE(all[0].ends_with("\n46\nOvrin (continues)   Page 1"));
  EXPECT_TRUE(all[1].starts_with("Lines  Printed 2005-03-05    Page 2\n47\n"));
  EXPECT_TRUE(all[1].ends_with("\n92\nOvrin  Page 2"));
  EXPECT_TRUE(all[2].ends_with("\n100\nOvrin (last page)   Page 3"));
  EXPECT_EQ(pages(Lines(46)).size(), 1u); // no second page without lines

  const std::string printed = port(Lines(60)); // a page has 66 lines, 7 of them for the head
  EXPECT_EQ(std::ranges::count(printed, '\f'), 2);
  EXPECT_GT(printed.find("60"), printed.find('\f'));
  EXPECT_LT(printed.find("59"), printed.find('\f'));

  // A window has no pages, so newPage() has no effect.
  const int window = this->window([](RcVc &) {
    Report report("Pages");
    report.line().at(0, "one");
    report.newPage();
    report.line().at(0, "two");
  });
  EXPECT_EQ(shown(window), "Pages  Printed 2005-03-05\none\ntwo");
}

TEST_F(Media, TextsThatWouldMeetGoOneLineDown) {
  const Body body = [](RcVc &) {
    Report report("Meeting");
    auto line = report.line();
    // The first text has 38 characters and runs past column 15, where the second would start, so
    // the second moves down.
    line.at(0, "a long text of forty characters, or so").at(60, "meets");
    // struck() counts for the texts that follow it, so "meets" is not struck. The new text stays
    // beside it on the lower line.
    line.struck().at(200, "struck");
    report.line().at(0, "next");
  };
  const std::string lines = "a long text of forty characters, or so\nmeets  struck\nnext";
  EXPECT_THAT(pages(body)[0], testing::HasSubstr(lines));
  const int window = this->window(body);
  EXPECT_THAT(shown(window), testing::HasSubstr(lines));
  const std::string margin(8, ' ');
  // A carriage return without a line feed takes the printer back over the same line, where six
  // dashes at column 50 strike out the word; 64 blanks fill up the 120 columns.
  EXPECT_THAT(port(body), testing::HasSubstr(margin + "a long text of forty characters, or so\r\n" + margin +
                                             "               meets                              struck\r" + margin +
                                             std::string(50, ' ') + "------" + std::string(64, ' ') + "\r\n" + margin +
                                             "next\r\n"));
}

// Without a gap, "12345" could be read as 123 and 45 or as one number.
TEST_F(Media, ABlankPartsATextFromTheAmountBehindIt) {
  // Passes if the amount stands lower or starts at least four character widths to the right, three
  // for 123 and one for the gap. Half the font height stands for the width of a character. Both
  // texts must be on the surface, since the result of find is dereferenced at once.
  const auto expectGap = [](const desk::ScreenlessSurface &surface, int column) {
    const auto named = [&](std::string_view text) {
      return *std::ranges::find(surface.texts, text, &desk::DrawnText::text);
    };
    const desk::DrawnText text = named("123"), amount = named("45");
    const int character = text.font.height / 2;
    EXPECT_TRUE(amount.at.y > text.at.y || amount.at.x >= text.at.x + 4 * character) << column;
  };
  for (int column = 10; column <= 60; column++) {
    const Body body = [=](RcVc &) { Report("Meeting").line().at(0, "123").right(column, "45"); };
    EXPECT_EQ(port(body).find("12345"), std::string::npos) << column;
    pages(body);
    expectGap(*company.screen.printers.jobs.back()->pages[0], column);
    expectGap(company.screen.windows.surface(window(body)), column);
  }
}

TEST_F(Media, HeadingsStandOnEveryPageAndBelowThemWhatGoesOnThere) {
  const Body body = [](RcVc &) {
    Report report("Ledger");
    report.line().at(0, "Date").right(480, "Amount");
    report.rule();
    for (const char *account : {"1510 Receivables", "1910 Cash"}) {
      report.line().at(0, account);
      // From here until endsHere() a new page repeats the account with "(continued)" below the
      // headings.
      report.goesOn(account);
      // On paper the text is broken in two, so the fifty entries need more than one page and each
      // account crosses a page end.
      for (int i = 0; i < 50; i++) report.line().between(0, 58, "Two lines of a text").right(480, std::int32_t(i));
      report.endsHere();
    }
    report.newPage();
    report.headings();
    report.line().at(0, "VAT code");
    report.rule();
    report.newPage();
    report.rule(); // not printed again: the headings end with a rule
    report.line().at(0, "25");
  };
  const auto all = pages(body);
  ASSERT_EQ(all.size(), 7u);
  const auto top = [&](std::size_t page) {
    const std::string &text = all[page];
    std::size_t end = text.find('\n');
    for (int lines = 0; lines < 2; lines++) end = text.find('\n', end + 1);
    return text.substr(text.find('\n') + 1, end - text.find('\n') - 1);
  };
  EXPECT_EQ(top(1), "Date  Amount\n1510 Receivables (continued)");
  EXPECT_EQ(top(3), "Date  Amount\n1910 Cash (continued)");
  EXPECT_EQ(top(6), "VAT code\n25");
  // A rule is no text and does not show in what pages() returns, so the drawn lines are counted to
  // see that the rule was not repeated.
  EXPECT_EQ(company.screen.printers.jobs.back()->pages[6]->lines.size(), 2u);
  const std::string printed = port(body);
  EXPECT_THAT(printed, testing::HasSubstr("1910 Cash (continued)"));
  // The line printer does not break the long text. The hundred entries take one line each and fit
  // with their headings on two pages of 59 lines, and the two calls of newPage() add two more.
  EXPECT_EQ(std::ranges::count(printed, '\f'), 4);
}

TEST_F(Media, LongTextsAreBrokenBetweenTheirColumnsOnPaper) {
  const struct {
    std::string text, lines;
  } cases[] = {
      {"short", "short  end"},
      {"Paper for the printer", "Paper for  end\nthe printer"},
      {"Two extraordinary", "Two  end\nextraordina-\nry"}, // only a word that is wider than the column is broken
      {"Donaudampfschiffahrt", "Donaudampfs-  end\nchiffahrt"},
  };
  // "end" is added after the text but stays on its first line, so it is read before the parts that
  // moved down.
  for (const auto &[text, lines] : cases)
    EXPECT_THAT(pages([&](RcVc &) { Report("Texts").line().between(0, 52, text).at(100, "end"); })[0],
                testing::HasSubstr("Page 1\n" + lines + "\n"));
}

// ---- ---- what ends a report early ----------------------------------------------------------------------------------

TEST_F(Media, NothingIsWrittenAfterABreak) {
  int written = 0;
  const Body body = [&](RcVc &) {
    Report report("Broken off");
    for (written = 0; written < 5 && !report.stopped(); written++) {
      report.line().at(0, std::int32_t(written));
      if (written == 2) userBreak = true;
    }
    report.line().at(0, "never");
  };
  EXPECT_EQ(memory(body), "0\t\r1\t\r2\t\r");
  EXPECT_EQ(written, 3);
  // A report that is broken off must leave an older file as it was, and no partly written file
  // beside it.
  company.screen.folder.write("out.txt", "of yesterday");
  EXPECT_EQ(file(body), "of yesterday");
  EXPECT_FALSE(std::filesystem::exists(company.screen.folder / "out.txt.part"));
  pages(body);
  EXPECT_TRUE(company.screen.printers.jobs.back()->cancelled);
  EXPECT_TRUE(shownMessages.empty());
}

TEST_F(Media, GivingUpADialogRunsNothing) {
  bool ran = false;
  company.screen.dialogs.files = {std::nullopt};
  run(Medium::textFile, [&](RcVc &) { ran = true; });
  EXPECT_FALSE(ran);
  company.screen.printers.cancel = true;
  run(Medium::printer, Values);
  EXPECT_TRUE(company.screen.printers.jobs.empty());
}

TEST_F(Media, AFullDiskLeavesNoHalfFile) {
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  // Going over the limit raises SIGXFSZ, which would end the test program. When it is ignored, the
  // write fails with an error instead, and the report can notice that.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  // The hard limit stays as it was, since an ordinary process could not raise it again. The soft
  // one is put back after the run, because it holds for the whole process.
  const rlimit small{100'000, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  int written = 0;
  const std::string content = file([&](RcVc &) {
    Report report("Long");
    for (written = 0; written < 100'000 && !report.stopped(); written++) report.line().at(0, "twenty characters...");
  });
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);
  EXPECT_EQ(content, "");
  // A line takes 23 bytes with its tab and line end, so the limit is reached after some 4,300
  // lines.
  EXPECT_LT(written, 10'000); // the report stops writing
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::FileIncomplete, ""}));
  EXPECT_FALSE(std::filesystem::exists(company.screen.folder / "out.txt.part"));
}

TEST_F(Media, AFileOrPrinterThatIsNotThereIsTold) {
  const std::string nowhere = (company.screen.folder / "none" / "out.txt").string();
  company.screen.dialogs.files = {nowhere};
  run(Medium::textFile, Values);
  company.screen.machine.brokenPorts = {"LPT1"};
  run(Medium::linePrinter, Values);
  company.screen.machine.brokenPorts = {};
  run(Medium::linePrinter, [&](RcVc &) {
    Report report("Unplugged");
    report.line().at(0, "a");
    // The port breaks after the first line. The loop below has no count of its own and ends when
    // the report notices the failure.
    company.screen.machine.brokenPorts = {"LPT1"};
    while (!report.stopped()) report.line().at(0, "b");
  });
  EXPECT_THAT(shownMessages,
              ElementsAre(ShownMessage{msg::CannotFindOrOpen, nowhere}, ShownMessage{msg::CannotFindOrOpen, "LPT1"},
                          ShownMessage{msg::CannotFindOrOpen, "LPT1"}));
}

TEST_F(Media, PaperThatCannotBeWrittenIsTold) {
  company.screen.printers.full = true;
  run(Medium::printer, Values);
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::FileIncomplete, ""}));
  EXPECT_TRUE(userBreak);
}

TEST_F(Media, ClosingItsWindowEndsTheReport) {
  run(Medium::window, [](RcVc &) {
    Report report("Closed");
    report.line().at(0, "a");
    ForgetReport(standWindows.rbegin()->first);
    while (!report.stopped()) report.line().at(0, "b");
  });
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::ReportWindowClosed, ""}));
  EXPECT_FALSE(standWindows.rbegin()->second.complete);
}

// ---- report windows -------------------------------------------------------------------------------------------------

TEST(ReportView, FindsAmountsWithoutWhatPartsTheirThousands) {
  const FormatSettings before = formats;
  formats.decimalSeparator = ",", formats.thousandsSeparator = " ";
  ReportView body;
  for (const char *text : {"1 510", "1510", "4 829,33"}) body.addText(0, 15, {}, text);
  // The search starts behind the given index, so -1 takes in the first text. The amount is found
  // without its space, yet 1510 passes over "1 510" at index 0.
  EXPECT_EQ(body.find("4829,33", -1), 2);
  EXPECT_EQ(body.find("1510", -1), 1) << "an account";
  formats = before;
}

TEST_F(Media, WindowsAreSearchedAndClicked) {
  const int window = this->window([](RcVc &) {
    Report report("Customers");
    for (int i = 1; i <= 100; i++)
      report.line().at(0, std::int32_t(i), {Link::transaction}).at(100, i % 40 ? "Smith" : "Jones", {Link::project, i});
  });
  StandWindow &stand = standWindows[window];
  const auto selected = [&] { return stand.spec.SelItem; };
  EXPECT_EQ(selected(), -1);

  stand.spec.FindText = "jon";
  FindInReport(window);
  EXPECT_EQ(selected(), 79);
  EXPECT_EQ(stand.top, 39 * 15); // the line that was found is at the top
  const Rect area = ReportArea(window);
  EXPECT_THAT(shown(window), testing::HasSubstr("\n40  Jones\n41  Smith\n"));
  FindInReport(window);
  EXPECT_EQ(selected(), 159);
  FindInReport(window);
  EXPECT_EQ(selected(), -1);
  EXPECT_EQ(company.screen.machine.beeps, 1);
  stand.spec.FindText = "";
  FindInReport(window);
  EXPECT_EQ(selected(), 0);

  stand.top = 0;
  PaintReport(window);
  const desk::Point jones = {140, area.top + 20 + 39 * 15 - 5 - (stand.top = 35 * 15)};
  EXPECT_FALSE(ClickReport(window, 60, jones.y, true)); // between the texts
  // With false a click selects; with true it also opens the link, as stand.opened shows.
  EXPECT_TRUE(ClickReport(window, jones.x, jones.y, false));
  EXPECT_EQ(selected(), 79);
  EXPECT_TRUE(stand.opened.empty());
  EXPECT_TRUE(ClickReport(window, jones.x, jones.y, true));
  EXPECT_TRUE(ClickReport(window, 12, jones.y, true));
  EXPECT_THAT(stand.opened, ElementsAre("15 Jones 40", "2 40 -1"));

  // After scrolling, only the new part of the window is painted.
  company.screen.windows.surface(window).texts.clear();
  // A strip of 12 is lower than a line of 15, so it touches at most two lines of two texts.
  PaintReportStrip(window, 0, 12);
  EXPECT_LE(company.screen.windows.surface(window).texts.size(), 4u);
}

} // namespace
