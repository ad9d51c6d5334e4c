// A company that is opened by a program in another language.
#include "database/records/records.h"
#include "definitions/compiler/languagesources.h"
#include "definitions/languagewriter.h"
#include "registers/UnitVc.h"
#include "support/company.h"

#include <gtest/gtest.h>

namespace {

// Loads a language from a file and reopens the company: texts and sort order then follow the new
// language, also for units stored before.
TEST(OtherLanguage, HasItsTextsLettersAndOrder) {
  Company company;
  for (const std::string_view code : {"O", "\xD6", "Z"}) { // the second one is an O with two dots
    Record<UnitVc> unit;
    unit->Code = code;
    StoreRecord(unit);
  }
  // The language belongs to the whole program, so the test puts it back at its end.
  const Language before = TheLanguage();
  const TestFolder folder;
  std::filesystem::copy(SourceFile("language"), folder.path(), std::filesystem::copy_options::recursive);
  folder.write("translations/SWE.txt", "\"Units\" \"Enheter\"\n\"Opening the database\" \"\xC3\x96ppnar\" ; a note\n");
  Faults faults;
  const LanguageSources sources(folder.path(), "SWE", faults);
  ASSERT_TRUE(faults.list().empty());
  std::string problem;
  folder.write("LOSWE.WIN", WriteLanguageFile(sources.language, problem));
  ASSERT_EQ(LoadDefinitions(FindLanguageFile(folder.path())) + problem, "");

  company.reopen();
  constexpr int openingTheDatabase = 1540;
  // The translation is written in UTF-8, with two bytes for the letter, and the loaded text has it
  // as one byte.
  EXPECT_EQ(GetLangText(openingTheDatabase), "\xD6ppnar");
  std::string order;
  for (const auto &unit : Walk(UnitVc::By::main)) order += unit->Code.str();
  // Swedish sorts this letter after Z.
  EXPECT_EQ(order, "OZ\xD6");
  UseLanguage(before);
}

} // namespace
