// The stream that carries a report from a server to its client. Here it is written and replayed in one program.
#include "output/stream.h"

#include "core/userbreak.h"
#include "output/replay.h"
#include "output/reports.h"
#include "output/reportwindow.h"
#include "output/textfile.h"
#include "support/fuzz.h"

namespace {

using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// Mixes texts by number, a byte above 127, dates, a text too long for its column, rules and a page
// change, so that many kinds of calls go through the stream.
void WriteReport(int lines) {
  RepPageSetup(1);
  Report report("Prices");
  for (int line = 0; line < lines; line++) {
    report.line().label(0, 1533).at(60, "\xC5sa").at(120, tLongDate{1, 2, 2003}).right(480, m4val("-1234.5"));
    report.line(20).struck().at(0, TimeStamp{{2003, 2, 1, 4, 5, 6}}).between(200, 260, "Words that need two lines");
    report.line().at(0, line).right(300, {m4val("0.12345"), ftDec5});
  }
  report.rule();
  report.newPage();
  report.rule(100, 200);
  RepFileField("as it is");
  RepEndFileLine();
  RepStatusText("status", 1);
}

void PrintDocument(std::string_view destination, int epsSize = 4500) {
  const FormBox box{30, 60, 50, 200};
  const OwnedHandle picture(M4NewHandle(epsSize));
  RepDocOpen(-36, false, "Invoice 1", destination);
  RepDocStartPage("1");
  RepDocPageLines({.lines = 20});
  RepDocText("Invoice", box, {.Font2 = "Serif", .FontSize2 = 14}, {2, 12}, alignRight, false);
  RepDocFrame(box, 1);
  RepDocLine(box, 2);
  RepDocEps(picture.get(), box, box, "LOGO.EPS");
  RepDocPicture({}, box, true, Medium::printer);
  RepDocStamp(1533);
  RepDocEndPage();
  RepDocClose();
}

struct Streams : ReportTest {
  using Chunks = std::vector<std::string>;

  // While clientReport and clientDocument point to a stream, report and document calls go into
  // chunks instead of to a printer. flush() hands over what is still held back, and both pointers
  // must be cleared before the local stream is gone.
  static Chunks written(int medium, const std::function<void()> &write, bool foreign = false) {
    Chunks chunks;
    ReportStream stream(
        {[&](const MessageWriter &chunk) { return chunks.push_back(chunk.bytes()), true; }, 1, foreign});
    clientReport = &stream;
    clientDocument = &stream;
    here(medium, write);
    stream.flush();
    clientReport = nullptr;
    clientDocument = nullptr;
    return chunks;
  }
  // Also called without a stream, and then write() prints directly. Clearing userBreak keeps a
  // break in an earlier run from stopping this one.
  static void here(int medium, const std::function<void()> &write) {
    currentRun = {.Media = static_cast<std::int16_t>(medium), .rn = 1000};
    userBreak = false;
    write();
  }
  // Replays the chunks. Returns false if one of them could not be read.
  static bool replayed(const Chunks &chunks, int asked, bool foreign = false) {
    Replay replay;
    replay.expect({.Media = static_cast<std::int16_t>(asked)});
    userBreak = false;
    // all_of stops at the first chunk that cannot be read. breakOff() is called either way, so
    // that a report which the chunks left open is ended.
    const bool sound = std::ranges::all_of(chunks, [&](const std::string &bytes) {
      MessageReader chunk(bytes, foreign);
      replay.carryOut(chunk);
      return !chunk.failed();
    });
    replay.breakOff();
    return sound;
  }

  // All that has come out of printers since the last call.
  std::string printed() {
    std::ostringstream out;
    // Taking the jobs out leaves an empty list, so the next call returns new output alone.
    // Positions, fonts and line widths are included, and so a shifted text counts as a difference.
    for (const auto &job : std::exchange(company.screen.printers.jobs, {}))
      for (const auto &page : job->pages) {
        for (const auto &text : page->texts)
          out << text.at.x << ' ' << text.at.y << text.font.face << text.text << '\n';
        for (const auto &line : page->lines) out << line.from.x << ' ' << line.to.y << ' ' << line.width << '\n';
      }
    for (const auto &[port, bytes] : std::exchange(company.screen.machine.ports, {})) out << port << bytes;
    return out.str();
  }
};

TEST_F(Streams, PrintWhatTheCallsWouldHavePrintedHere) {
  const std::pair<int, std::function<void()>> cases[] = {
      {Medium::printer, [] { WriteReport(100); }},        {Medium::printer, [] { PrintDocument(""); }},
      {Medium::printer, [] { PrintDocument("", 3850); }}, {Medium::printer, [] { PrintDocument("LPT1", 10); }},
      {Medium::linePrinter, [] { WriteReport(100); }},
  };
  for (const bool foreign : {false, true})
    for (const auto &[medium, write] : cases) {
      here(medium, write);
      const std::string expected = printed();
      // Two empty outputs would be equal and prove nothing.
      ASSERT_THAT(expected, Not(IsEmpty()));
      const Chunks chunks = written(medium, write, foreign);
      EXPECT_THAT(chunks, Each(SizeIs(testing::Lt(12100))));
      // Writing the chunks must print nothing here; the output comes with the replay.
      EXPECT_EQ(printed(), "");
      EXPECT_TRUE(replayed(chunks, medium, foreign));
      EXPECT_EQ(printed(), expected);
    }
}

TEST_F(Streams, LeaveFormatsToTheWorkstationUnlessTheyGoToAFile) {
  const auto date = [](int medium) {
    // The chunks are written with order 2 and replayed with order 1. Paper shows 01-02-2003, the
    // order of the replay, while text in memory keeps 2003-02-01 from the writing.
    formats.dateOrder = 2;
    const Chunks chunks = written(medium, [] { WriteReport(1); });
    formats.dateOrder = 1;
    replayed(chunks, medium);
  };
  date(Medium::printer);
  EXPECT_THAT(printed(), HasSubstr("01-02-2003"));
  date(textInMemory);
  EXPECT_THAT(TextInMemory(), HasSubstr("2003-02-01"));
}

TEST_F(Streams, ReachNoFileThatTheUserHasNotNamed) {
  const Chunks toPort = written(Medium::linePrinter, [] {
    RepStart("");
    PrintDocument("C:\\AUTOEXEC.BAT");
  });
  replayed(toPort, Medium::linePrinter);
  // printed() includes the names of the ports, so a destination from the stream that was used as a
  // port would show here.
  EXPECT_THAT(printed(), Not(HasSubstr("AUTOEXEC")));

  const Chunks toBank = written(Medium::textFile, [] {
    RepStart("");
    RepNextFile(1);
    RepFileField("pay me");
    RepEnd();
  });
  OpenOutputFile("OUT.TXT");
  // An output file is open, yet the replay must fail, and no file may be left after closing.
  EXPECT_FALSE(replayed(toBank, Medium::textFile));
  CloseOutputFile();
  EXPECT_FALSE(std::filesystem::exists(company.screen.folder / "OUT.TXT"));
  EXPECT_FALSE(std::filesystem::exists(company.screen.folder / "drives"));
}

TEST_F(Streams, ThatAreCutOrDamagedLeaveNothingOpen) {
  std::vector<std::string> sound;
  // Makes nine streams, three media with three destinations, each joined into one string.
  for (const int medium : {Medium::printer, Medium::linePrinter, Medium::window})
    for (const std::string_view destination : {"", "LPT1", "S"}) {
      sound.emplace_back();
      for (const auto &chunk : written(medium, [&] { WriteReport(2), PrintDocument(destination, 10); }))
        sound.back() += chunk;
    }
  const auto replay = [&](const std::string &bytes) {
    replayed({bytes}, Medium::linePrinter);
    printed();
    // A replay may leave report windows open; they are closed so that the next round starts with
    // none.
    while (const desk::WindowId window = company.screen.windows.current()) {
      ForgetReport(window);
      company.screen.windows.close(window);
    }
    ASSERT_FALSE(IsPrinting());
  };
  // Cuts the first stream at every length from nothing to one byte short of the whole.
  for (std::size_t size = 0; size < sound[0].size(); size++) replay(sound[0].substr(0, size));
  for (Fuzz fuzz; fuzz.goesOn();) {
    std::string bytes = sound[fuzz.below(sound.size())];
    for (auto changes = 1 + fuzz.below(30); changes > 0; changes--) bytes[fuzz.below(bytes.size())] = fuzz.character();
    // Some rounds also copy a piece of the string into itself. Both places and the length are
    // doubled and thus even, so two-byte units stay in step.
    if (fuzz.below(2))
      bytes.insert(2 * fuzz.below(bytes.size() / 2), bytes, 2 * fuzz.below(bytes.size() / 2), 2 * fuzz.below(200));
    replay(bytes);
  }
}

} // namespace
