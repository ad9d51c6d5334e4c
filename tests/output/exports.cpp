// How exports write their files.
#include "core/userbreak.h"
#include "database/records/records.h"
#include "output/reports.h"
#include "output/textfile.h"

#include <sys/stat.h>

namespace {

struct Exports : ReportTest {
  Exports() {
    desk::SimulatedMachine &machine = company.screen.machine;
    // The names of the files for the bank contain this date.
    machine.setClock(2005, 3, 5);
  }

  // Runs the body as an export job of its own. The file name is put in place beforehand as the
  // answer to the file dialog.
  void exportWith(const std::function<void(RcVc &)> &body, bool hasWholeCompany = false) {
    // Without the colons, the name would be looked up in the fixture first, where testing::Test
    // has a member function Run.
    const ::Run runs[] = {{.number = 170, .body = body, .hasWholeCompany = hasWholeCompany}};
    exports.add(runs);
    currentRun = {.Media = Medium::textFile, .rn = 170};
    company.screen.dialogs.files = {(company.screen.folder / "out.txt").string()};
    RunExportJob();
  }
  std::string written() { return company.screen.folder.read("out.txt"); }
};

TEST_F(Exports, WriteFieldsAndFixedLines) {
  const std::int32_t number = 12;
  exportWith([&](RcVc &spec) {
    EXPECT_EQ(spec.ExportJobMark, 1);
    // A TAB ends a field, so a value is cut at the first one it contains; otherwise the columns
    // after it would shift.
    RepFieldValue("cut\there");
    RepFieldValue(m4val("1234.5"));
    RepFieldValue(number);
    RepLineFeedOne();
    // The last argument chooses the side: 12 in five places is 00012 with 1 and 12000 with 0. A
    // text that is too long loses its end, so 123456 becomes 12345.
    RepFileField(RepFormatFixedField(number, 5, '0', 1));
    RepFileField(RepFormatFixedField(number, 5, '0', 0));
    RepFileField(RepFormatFixedField("123456", 5, ' ', 1));
    RepEndFileLine();
  });
  EXPECT_EQ(written(), "cut\t1234.50\t12\t\r\n000121200012345\r\n\r\n");
  EXPECT_EQ(currentRun.ExportJobMark, 0);

  exportWith([](RcVc &) {}); // an empty file still has its last line end
  EXPECT_EQ(written(), "\r\n");
}

TEST_F(Exports, WriteTheCharactersOfDosForTheLengthOfTheRun) {
  exportWith([](RcVc &) {
    // The body switches this on for its own run only; the job has to switch it off again, or the
    // next export would be converted too.
    convertFileCodes = true;
    RepFileField(
        "\xC5\xC4\xD6\xE5\xE4\xF6\xE9 \xF8\xD8 \xC2\x9A \x80"); // Swedish, Danish, accents that DOS lacks, euro
  });
  EXPECT_EQ(written(), "\x8F\x8E\x99\x86\x84\x94\x82 \x9B\x9D As ?\r\n");
  EXPECT_FALSE(convertFileCodes);
  EXPECT_EQ(ConvertFromFileChar('\x9B'), '\xF8');
  EXPECT_EQ(ConvertFromFileChar('\xC4'), '?') << "a piece of a frame";
}

TEST_F(Exports, OnlyTheWholeCompanyIsHiddenFromOthers) {
  using std::filesystem::perms;
  const auto file = company.screen.folder / "out.txt";
  const auto othersMay = [&] {
    return (std::filesystem::status(file).permissions() & perms::others_all) != perms::none;
  };
  // The umask would take permissions away from new files and hide what the export itself asks for.
  // It belongs to the whole process, so it is put back at the end.
  const mode_t before = umask(0);
  exportWith([](RcVc &) {}); // the program of a bank may fetch the file
  EXPECT_TRUE(othersMay());
  // The permissions are set when a file is created, so the old one has to go first.
  std::filesystem::remove(file);
  exportWith([](RcVc &) {}, true);
  EXPECT_FALSE(othersMay());
  exportWith([](RcVc &) {}); // an existing file keeps its permissions
  EXPECT_FALSE(othersMay());
  umask(before);
}

TEST_F(Exports, MayOpenTheirFilesThemselvesInTheBanksFolder) {
  const std::filesystem::path folder = company.screen.folder / "bank";
  company.screen.folder.write("bank/before", "");
  company.screen.folder.write("bank.ini", folder.string() + "/\n" + folder.string() + "/\n");
  const ::Run runs[] = {
      {.number = 170,
       .body =
           [](RcVc &) {
             RepFileField("one");
             // Ends the first file with its line end and goes on in the one numbered 2. The names
             // are made of the date, 050305 for 5 March 2005, and the number.
             RepNextFile(2);
             RepFileField("two");
           },
       .openFile = [](const RcVc &spec) { spec.Opt3 == 2 ? OpenOutboxFile(1) : void(userBreak = true); }}};
  exports.add(runs);
  currentRun = {.Media = Medium::textFile, .rn = 170, .Opt3 = 2};
  RunExportJob();
  EXPECT_EQ(company.screen.folder.read("bank/r050305.001"), "one\r\n");
  EXPECT_EQ(company.screen.folder.read("bank/r050305.002"), "two\r\n");

  // The files are counted before and after, so that even an empty new one would be noticed.
  const auto files = std::distance(std::filesystem::directory_iterator(folder), {});
  currentRun.Opt3 = 5; // openFile opens no file, so the export does not run
  RunExportJob();
  EXPECT_TRUE(userBreak);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), files);
}

} // namespace
