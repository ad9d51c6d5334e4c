/*
 * Checks that positions in points reach the printer as the right dots. Each test prints to the
 * simulated printer in `screen` and then compares the recorded jobs and pages with numbers worked
 * out by hand. The printing functions share one current job: it has to be started before a page,
 * and the origin set before the texts, frames and lines that are counted from it.
 */
#include "core/printing.h"
#include "core/services.h"
#include "support/desktop.h"

#include <gmock/gmock.h>

namespace {

struct Printing : testing::Test {
  TestDesktop screen;

  void SetUp() override {
    screen.printers.dotsPerInchX = screen.printers.dotsPerInchY = 600;
    screen.printers.printable = {4800, 6800};
  }
  // This runs before `screen` is destroyed, so a job left open by a failed ASSERT still has its
  // printer when it ends.
  ~Printing() override { EndPrintJob(); }

  const desk::ScreenlessSurface &page(std::size_t n = 0) { return *screen.printers.jobs.back()->pages.at(n); }
};

FormBox Box(int top, int left, int bottom, int right) { return {top, left, bottom, right}; }

} // namespace

TEST_F(Printing, PointsBecomeDotsOfTheWholeWidth) {
  EXPECT_EQ(PointsToDeviceY(72), 0); // no job is open
  ASSERT_TRUE(StartReportPrintJob("Ledger", {"tray 2"}, false));
  EXPECT_EQ(PaperHeight(), 792);
  EXPECT_EQ(PointsToDeviceY(72), 600);
  EXPECT_EQ(PointsToDeviceX(300), 2500);
  EndPrintJob();
  ASSERT_TRUE(StartDocPrintJob("Invoices", {}, true));
  // Here the 4800 printable dots are spread over 600 points, 8 dots each, so 300 points become
  // 2400. The report above has 600 / 72 dots a point and gets 2500.
  EXPECT_EQ(PointsToDeviceX(300), 2400);
  EXPECT_EQ(PointsToDeviceX(600), 4800);
  EXPECT_TRUE(StartDocPrintJob("Invoices", {}, true));
  ASSERT_EQ(screen.printers.jobs.size(), 2u); // a batch is one job
  EXPECT_EQ(screen.printers.jobs[0]->setup.data, "tray 2");
  EXPECT_TRUE(screen.printers.jobs[0]->ended);
  EndPrintJob();
  screen.printers.cancel = true;
  EXPECT_FALSE(StartDocPrintJob("Invoices", {}, true));
  // Without a job these calls must pass without a crash.
  PrintStartPage();
  PrintDocText("nowhere", Box(0, 0, 10, 10), {}, alignLeft, false);
  PrintWatermark(1);
}

TEST_F(Printing, FormsPutTextsFramesAndLinesFromTheirOrigin) {
  ASSERT_TRUE(StartDocPrintJob("Invoice", {}, false));
  PrintStartPage();
  SetDocumentOrigin(10, 20);
  const FormBox box = Box(92, 85, 164, 160); // 576 to 1176 dots across, 600 to 1200 down
  const DocFont font = {.face = "Serif", .size = 12, .style = boldItalicStyle};
  PrintDocText("left", box, font, alignLeft, false);
  PrintDocText("mid", box, font, alignCentre, true);
  PrintDocText("right", box, font, alignRight, true);
  PrintDocText("too high", Box(92, 85, 104, 160), font, alignLeft, true); // the box is only 12 points high
  PrintFrameRect(box, m4val(0));
  PrintFormLine(box, m4val(2));
  PrintWatermark(77);
  PrintEndPage();

  const auto &page = this->page();
  ASSERT_EQ(page.texts.size(), 4u);
  // The origin is subtracted first: across (85 - 10) * 8 = 600, down (92 - 20) * 600 / 72 = 600.
  // The rest is the margin inside the box.
  EXPECT_EQ(page.texts[0].at, (desk::Point{600 + 15, 600 + 16}));
  EXPECT_EQ(page.texts[0].font.height, 100);
  EXPECT_TRUE(page.texts[0].font.bold && page.texts[0].font.italic);
  EXPECT_EQ(page.texts[0].clip, std::nullopt);
  // The simulated font is 50 dots wide per character, so "mid" takes 150 and "right" 250.
  EXPECT_EQ(page.texts[1].at.x, (600 + 1200 - 150) / 2);
  EXPECT_EQ(page.texts[1].clip, (desk::Box{600, 600, 1200, 1200}));
  EXPECT_EQ(page.texts[2].at.x, 1200 - 15 - 250);
  EXPECT_EQ(page.texts[3].ink, desk::Colour::paleGrey);
  EXPECT_EQ(page.texts[3].font.angle, 45);
  ASSERT_EQ(page.lines.size(), 5u);
  EXPECT_EQ(page.lines[0].width, 1);
  EXPECT_EQ(page.lines[4].width, 16);
  EXPECT_EQ(page.lines[4].colour, desk::Colour::blue);
}
