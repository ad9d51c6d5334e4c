/*
 * Checks how names with drives, backslashes and other capitals become paths on this machine. Names
 * are looked up from the test's own folder, where drive C: is `drives/c`. `NameOfPath` goes the
 * other way, and `LocalPath` has to lead its result back to the same file. Writing is stricter
 * than reading about capitals, so that no existing file is replaced by mistake.
 */
#include "desk/paths.h"
#include "support/folder.h"

#include <gtest/gtest.h>

TEST(Paths, NamesOfOtherMachinesLeadToFilesOfThisOne) {
  const TestFolder folder;
  folder.write("drives/c/Mb/out/one.eep", "");
  folder.write("Setup.txt", "");
  folder.write("SETUP.TXT", "");
  folder.write("r\xC3\xA4kning.txt", "");
  // Parts that exist are found in any capitals, so MB and OUT become Mb and out, while a part that
  // is missing stays as given. The byte E4 is the Western form of the letter that the file name
  // has as C3 A4.
  const std::pair<std::string, std::filesystem::path> cases[] = {
      {"C:\\MB\\OUT\\ONE.EEP", folder / "drives/c/Mb/out/one.eep"},
      {"C:\\MB\\OUT\\TWO.EEP", folder / "drives/c/Mb/out/TWO.EEP"}, // a new file
      {"d:", folder / "drives/d"},
      {"SETUP.TXT", folder / "SETUP.TXT"}, // an exact match comes first
      {"R\xE4KNING.TXT", folder / "r\xC3\xA4kning.txt"},
      {folder.path().string() + "/DRIVES", folder / "drives"},
      {desk::NameOfPath(folder / "Setup.txt"), folder / "Setup.txt"},
      {"", folder.path()},
  };
  for (const auto &[name, path] : cases) EXPECT_EQ(desk::LocalPath(name), path) << name;
}

TEST(Paths, AFileThatIsWrittenReplacesNoneInOtherCapitals) {
  const TestFolder folder;
  folder.write("drives/c/Out/list.txt", "");
  folder.write("\xD0\x98.txt", "");
  // The folder is still found in other capitals, but the file keeps its own: LIST.TXT is a new
  // file beside list.txt.
  EXPECT_EQ(desk::PathToWrite("C:\\OUT\\LIST.TXT"), folder / "drives/c/Out/LIST.TXT");
  EXPECT_EQ(desk::PathToWrite("c:\\out\\list.txt"), folder / "drives/c/Out/list.txt");
  EXPECT_EQ(desk::PathToWrite(desk::NameOfPath(folder / "\xD0\x98.txt")), folder / "\xD0\x98.txt");
}

TEST(Paths, EveryFileThatExistsCanBeNamed) {
  const TestFolder folder;
  // An o with two dots in two characters, as from a Mac; letters that no Western set has; bytes that are no text.
  const std::string names[] = {"Bjo\xCC\x88rk.ODB", "\xD0\x98\xD1\x8E.txt", "\xD0\x9C\xD0\xB0.txt", "\xFF\xFE.txt",
                               "why?.txt"};
  // All files exist before the first lookup, so each name has to find its own file among the
  // others.
  for (const std::string &name : names) folder.write(name, "");
  for (const std::string &name : names) {
    EXPECT_EQ(desk::LocalPath(desk::NameOfPath(folder / name)), folder / name);
    EXPECT_EQ(desk::HasForeignLetters(desk::NameOfPath(folder / name)), name != "why?.txt") << name;
  }
}

// Characters that are hidden in a name by `?` and their code must not lead to another file, as checks of the name would
// not see them.
TEST(Paths, NothingIsHiddenInAName) {
  using namespace std::string_literals;
  const TestFolder folder;
  folder.write("DEMO.ODB", "");
  EXPECT_EQ(desk::LocalPath("?2Fetc?2Fpasswd"), folder / "?2Fetc?2Fpasswd");
  EXPECT_EQ(desk::LocalPath("demo.odb?00EPS"), folder / "demo.odb?00EPS");
  // The name ends at the null byte, so the rest is ignored. The suffix s keeps that byte in the
  // string.
  EXPECT_EQ(desk::LocalPath("demo.odb\0EPS"s), folder / "DEMO.ODB");
  EXPECT_EQ(desk::LocalPath("?2E?2E"), folder / "?2E?2E");

  // `..` is resolved before the check, so the third name lies in drive d. The folder itself does
  // not count as below itself.
  for (const auto &[name, isBelow] : {std::pair("c:\\A.BMP", true),
                                      {"c:", false},
                                      {"c:\\..\\d\\A.BMP", false},
                                      {"d:\\A.BMP", false},
                                      {"\\etc", false}})
    EXPECT_EQ(desk::LiesBelow(desk::LocalPath(name), folder / "drives/c"), isBelow) << name;
}

TEST(Paths, WhatCannotBeLookedAtIsNotThere) {
  const TestFolder folder;
  // The link points to itself, so following it fails with an error, which must count as absence
  // and not be thrown.
  std::filesystem::create_symlink("loop", folder / "loop"); // even the superuser fails here
  EXPECT_FALSE(desk::FileExists(folder / "loop"));
  EXPECT_EQ(desk::LocalPath("LOOP/FILE.TXT"), folder / "loop/FILE.TXT");
}

TEST(Paths, CommandLinesAreSplitWithoutAShell) {
  // Quotes join what is between them to the word around them, and an empty pair makes an empty
  // argument. The line end counts as a space, and `$(rm)` stays plain text.
  EXPECT_EQ(desk::SplitCommandLine("  \"/opt/my tools/link\" -a \"\" $(rm) x\"y z\";\r\n"),
            (std::vector<std::string>{"/opt/my tools/link", "-a", "", "$(rm)", "xy z;"}));
  EXPECT_TRUE(desk::SplitCommandLine(" \t").empty());
}
