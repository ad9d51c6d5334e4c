// The sources in language/, and what langc has made from them.
#include "definitions/compiler/languagesources.h"
#include "core/m4val.h"
#include "definitions/compiler/letterwidths.h"
#include "definitions/languagefile.h"
#include "definitions/valuelists.h"
#include "support/folder.h"
#include "support/paths.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace fs = std::filesystem;
using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;

// Checks the language definitions from both ends. The first test loads the built LOENG.WIN files
// and then asks the lookup functions for what the tables of TheLanguage() list, so that a name,
// number or code has to lead back to the entry it came from. The other tests share a fixture that
// holds a copy of the folder language/. They change or add text there, let the constructor of
// LanguageSources read the folder, and judge the outcome by the Faults object they passed in or by
// the language that was made.
TEST(BuiltLanguage, TellsEverythingThroughTheCallsOfTheProgram) {
  for (const char *folder : {"", "small/"}) {
    const fs::path file = fs::path(BuiltFile("")) / folder / "LOENG.WIN";
    // A result that is not empty ends the test here, as the checks below read what was loaded.
    // They run once, after both files.
    ASSERT_EQ(LoadDefinitions(file), "");
  }
  const Language &language = TheLanguage();

  for (const RecordDesc &record : language.records) {
    if (record.number == 0) continue;
    EXPECT_EQ(RecordTypeByName(record.variable), record.number);
    EXPECT_TRUE(record.mainKey()) << record.name;
    // Addresses are compared, not contents. If two fields had the same name, find could return
    // only one of them and the other would fail.
    for (const FieldDesc &field : record.fields) EXPECT_EQ(record.find(field.name), &field) << record.name;
    for (const KeyDesc &key : record.keys) EXPECT_EQ(record.findKey(key.name), &key) << record.name;
    if (!record.rows) continue;
    // A field of a row is looked up by its name and its kind, because rows of different kinds use
    // the same bytes for different fields.
    for (const FieldDesc &field : record.rows->fields)
      EXPECT_EQ(record.rows->find(field.name, field.kind), &field) << record.name;
  }
  for (const BlockDesc &block : language.blocks) {
    EXPECT_EQ(SymbolValue(block.variable), block.number);
    EXPECT_EQ(FindBlockDesc(block.number), &block);
    EXPECT_EQ(block.fixed(), !block.fields.empty()) << block.name;
  }
  for (const LangText &text : language.texts) EXPECT_EQ(GetLangText(text.number).str(), text.text);
  for (const ValueList &list : language.valueLists) {
    EXPECT_FALSE(list.values.empty()) << list.number;
    // Goes from position to code and back to position. A code that is in the list twice fails,
    // since the lookup by code can give only one of the two positions.
    for (int i = 0; i < int(list.values.size()); i++) {
      const ValueText value = ValueListAt(list.number, i);
      EXPECT_FALSE(value.text.empty()) << list.number;
      EXPECT_EQ(ValueListText(list.number, value.code).index, i);
    }
  }
  // Pointers to members let one loop go through lists that are separate members of Language.
  for (const auto list :
       {&Language::reports, &Language::documents, &Language::exports, &Language::imports, &Language::maintenances})
    for (const JobEntry &job : language.*list) {
      EXPECT_FALSE(job.name.empty());
      // For a code that is not in a list, ValueListText returns the number itself as text. A text
      // equal to the number therefore means that the module has no name.
      EXPECT_NE(ValueListText(ModuleNames, job.module).text, IntToText(job.module)) << job.name;
    }
  for (const NamedEntry &entry : language.registers)
    EXPECT_EQ(ValueListText(RegisterNames, entry.number).text.str(), entry.name);
  EXPECT_EQ(language.favourites.size(), language.reports.size());
  EXPECT_GT(language.windowList.size(), language.registers.size()); // also windows of settings
  for (const MenuEntry &menu : language.menus) EXPECT_FALSE(menu.items.empty());

  for (const char *name : {"RcVc", "StyleVc", "DocVc", "PageSetupVc", "WRVc", "AccessVc", "DocRowVc", "RsVc",
                           "RepDefVc", "USRowVc", "PrintSelVc", "SysMakeBlock", "modServ"})
    EXPECT_GT(SymbolValue(name), 0) << name; // the program looks them up
}

// ---- mistakes -------------------------------------------------------------------------------------------------

class LanguageFolder : public testing::Test {
protected:
  // Every test has a fixture object of its own, and with it a fresh copy that it may change
  // without touching the real sources.
  LanguageFolder() { fs::copy(SourceFile("language"), folder_.path(), fs::copy_options::recursive); }

  // The faults that are reported if `lines` are added to the end of a file. The path of the folder is left out.
  std::vector<std::string> faultsWith(std::string_view file, std::string_view lines) {
    // For a file that is not there yet, such as registers/NewVc.txt, this text has to be empty.
    // The clean-up below relies on that.
    const std::string before = folder_.read(file);
    folder_.write(file, before + std::string(lines) + "\n");
    Faults faults;
    // The constructor does all the reading and fills `faults`; the object itself is not used
    // afterwards.
    const LanguageSources sources(folder_.path(), "ENG", faults);
    // Puts the folder back, so that the next call starts from the same sources. Empty text counts
    // as a file that was not there, so do not call this for an existing file without content.
    if (before.empty())
      fs::remove(folder_ / file);
    else
      folder_.write(file, before);

    std::vector<std::string> found;
    // A fault begins with the full path of its file. Cutting off the folder and one separator
    // leaves, for example, "registers/UnitVc.txt:9: ...".
    for (const std::string &fault : faults.list()) found.push_back(fault.substr(folder_.path().string().size() + 1));
    return found;
  }

  TestFolder folder_;
};

TEST_F(LanguageFolder, ReportsAMistakeWithItsFileAndLine) {
  // A harmless line must give no fault. This shows that the copied sources have none themselves,
  // so those found below come from the added lines.
  EXPECT_THAT(faultsWith("registers/UnitVc.txt", "; a note"), IsEmpty());

  struct Mistake {
    std::string_view file, lines, fault;
  };
  // The rows depend on what language/ contains. Windows 2 and 3 and text 999 have to stay free,
  // while register 5, window 347, text 1164 and report 1 have to stay in use. Lines without a
  // heading, such as `is numberd`, continue whatever their file ends with, so a new ending of that
  // file can change the result.
  const Mistake mistakes[] = {
      {"blocks/StockBlock.txt", "field X txt 5", ": X has the unknown type `txt`"},
      {"blocks/StockBlock.txt", "field X text", ": X is a text and needs a length from 1 to 255"},
      {"blocks/StockBlock.txt", "field X int @1", "stored records rely on it, so add new fields at the end"},
      {"registers/UnitVc.txt", "key Code: Code", ": there are two keys Code"},
      {"registers/UnitVc.txt", "key Name: Missing Code", ": key Name names Missing, which is no field"},
      {"registers/UnitVc.txt", "key Name: Name", ": key Name lacks Code, a field of the main key"},
      {"registers/ExchRateVc.txt", "key Rate: ExchRate CurncyCode TransDate",
       ": key Rate names ExchRate, which has a type that nothing can be ordered by"},
      {"registers/CustVc.txt", "key Long: Code Name Addr1 Phone", "more than the 153 that a key may have"},
      {"registers/UnitVc.txt", "filed X int", ": a line cannot begin with `filed`"},
      {"registers/TransactionVc.txt", "field X text 255", "more than the 256 of kind 1"},
      {"registers/NewVc.txt", "register 154 New\nsection new\nfield Code code 5", ": No MainKey NewVc"},
      {"registers/NewVc.txt", "register 5 New\nsection new\nfield Code txt", ": register 5 is already InvoiceVc; "},
      {"messages/Sales.txt", "1164 OverLimit \"Too much\"", ": text 1164 is there twice; "},
      {"messages/Stock.txt", "999 EnterCustomer \"Who?\"", ": there are two texts EnterCustomer"},
      {"messages/Sales.txt", "999 Open \"An item", ": a text in quotes is missing"},
      {"texts/Menus.txt", "999 X \"\u4e00\"", " has a letter that the character set of the language lacks"},
      {"values/InvoiceKind.txt", "3 other \"Other\"", ": the value 3 is there twice"},
      {"lists/reports.txt", "report 500 \"New\" modNothing window 47", ": modNothing is not known"},
      {"lists/reports.txt", "report 1 \"Again\" modSales window 47", ": 1 is there twice"},
      {"lists/reports.txt", "report 500 \"New\" modSales window 3", ": there is no window 3"},
      {"lists/value-lists.txt", "values 150 nothing", ": nothing gives no values"},
      {"windows/system.txt", "window 347 NewClass \"New\"", ": there is a window 347 already; "},
      {"windows/sales.txt", "window 3 NewClass \"New\"\nrecord CustVc\nfields Colour",
       "Colour: it is no field of the window's record"},
      {"windows/sales.txt", "window 3 NewClass \"New\"\nlist CustVc opens 2\ncolumns Name", ": there is no window 2"},
      {"windows/sales.txt", "window 3 NewClass \"New\"\nrecrod CustVc", ": a line cannot begin with `recrod`"},
      {"windows/sales.txt", "is numberd", ": `is numberd` is not understood"},
      {"windows/sales.txt", "columns Name^Colour", ": Colour is no key to sort by"},
      {"lists/menus.txt", "item 13 \"Quit\" ctl Q", ": `ctl Q` is not understood"},
  };
  for (const Mistake &mistake : mistakes) {
    const auto faults = faultsWith(mistake.file, mistake.lines);
    // One mistake must give exactly one fault, without others that follow from it. The check also
    // has to stop the test before faults[0] is read from an empty list.
    ASSERT_EQ(faults.size(), 1u) << mistake.lines;
    // MatchesRegex compares the whole fault, hence the `.*` for the message after the line number.
    EXPECT_THAT(faults[0], AllOf(MatchesRegex(std::string(mistake.file) + ":[0-9]+: .*"), HasSubstr(mistake.fault)));
  }
}

// Uses a number that is taken, reads the free one from the advice in the fault, and tries again
// with that. The lines must be right in everything but the number, or the second try would not be
// without faults.
TEST_F(LanguageFolder, NamesANumberThatIsFree) {
  struct Taken {
    std::string_view file, number, lines; // with # for the number
  };
  const Taken all[] = {
      {"registers/NewVc.txt", "41", "register # New\nsection new\nfield Code code 5\nkey Code main: Code"},
      {"texts/Menus.txt", "1541", "# \"New\""},
      {"windows/sales.txt", "41", "window # NewClass \"New\"\nrecord CustVc\nfields Code"},
  };
  for (const Taken &taken : all) {
    const auto with = [&](std::string_view number) {
      std::string lines(taken.lines);
      // Works on a copy, so that the # is still there for the second call: "window # NewClass"
      // first becomes "window 41 NewClass".
      return faultsWith(taken.file, lines.replace(lines.find('#'), 1, number));
    };
    const auto faults = with(taken.number);
    ASSERT_EQ(faults.size(), 1u) << taken.file;
    // The advice is what follows "; " in the fault, and its first word has to be the free number.
    const std::string advice = faults[0].substr(faults[0].find("; ") + 2);
    EXPECT_THAT(with(advice.substr(0, advice.find(' '))), IsEmpty()) << advice;
  }
}

TEST_F(LanguageFolder, TellsNothingThatOnlyFollowsFromAMistake) {
  const std::string invoices = folder_.read("registers/InvoiceVc.txt");
  // Each call starts from the unchanged text in `invoices`, so the changes do not add up. The text
  // to replace must be in the file exactly, spaces included, or replace throws an exception.
  const auto with = [&](std::string_view line, std::string_view other) {
    std::string changed = invoices;
    folder_.write("registers/InvoiceVc.txt", changed.replace(changed.find(line), line.size(), other));
    // Adds no more than a line break to another file; the call is made only to read the folder and
    // collect the faults.
    return faultsWith("registers/UnitVc.txt", "");
  };
  // With its type unknown the field cannot be used, but places that name CustCode must not be
  // reported too.
  EXPECT_THAT(with("field CustCode      code 20", "field CustCode      cood 20"),
              ElementsAre(EndsWith(":7: CustCode has the unknown type `cood`")));
  // The third digit takes the place of the space at the end of the searched text. The wider field
  // moves what is stored after it, and a single fault has to stand for that.
  EXPECT_THAT(with("field CustCode      code 20 ", "field CustCode      code 200"),
              ElementsAre(HasSubstr("Rows belongs to byte 32")));
  EXPECT_THAT(with("field IntRate       text 10", "field New int\nfield IntRate       text 10"),
              ElementsAre(HasSubstr("IntRate belongs to byte")));
}

TEST_F(LanguageFolder, MakesAnyLanguageThatAProgramLooksFor) {
  // Only one text is translated. The others stay as they are, and that is no fault.
  folder_.write("translations/RUS.txt", "\"Invoices\" \"\u0421\u0447\u0435\u0442\u0430\"\n");
  for (const std::string_view code : LanguageCodes) {
    Faults faults;
    const LanguageSources sources(folder_.path(), code, faults);
    EXPECT_THAT(faults.list(), IsEmpty()) << code;
    // The five letters are held as five bytes in the character set of the language, not as the
    // UTF-8 that the source file has.
    const auto invoices = [](const NamedEntry &entry) { return entry.name == "\xD1\xF7\xE5\xF2\xE0"; };
    // The comparison on the right counts as 1 or 0, so exactly one register has this name in RUS
    // and none has it in the other languages.
    EXPECT_EQ(std::ranges::count_if(sources.language.registers, invoices), code == "RUS") << code;
  }
  folder_.write("translations/SWE.txt",
                "\"Invoices\" \"\u0421\"\n\"Invoice\" \"Faktura\" x\n\"No such text\" \"Ingen\"\n");
  Faults faults;
  const LanguageSources sources(folder_.path(), "SWE", faults);
  // A letter that cannot be shown is only a note, while an unknown word or an unknown original
  // text is a fault.
  EXPECT_THAT(faults.notes(),
              ElementsAre(EndsWith("SWE.txt:1: \"\u0421\" has a letter that the character set of the language lacks")));
  EXPECT_THAT(faults.list(), ElementsAre(EndsWith("SWE.txt:2: `x` is not understood"),
                                         EndsWith("SWE.txt:3: there is no text \"No such text\"")));
}

// Translated texts of a window are measured again, and get a shortcut letter of their own.
TEST_F(LanguageFolder, TranslatesButtonsTabsAndFields) {
  // The new texts are much longer than the old ones, 24 letters instead of 6 for "Cancel", so a
  // box that kept its old width would be too narrow.
  folder_.write("translations/DAN.txt", "\"Cancel\" \"Verwerfen und schliessen\"\n\"Terms\" \"Bedingungen\"\n"
                                        "\"Customer\" \"Kunde oder Interessent\"\n");
  Faults faults;
  const LanguageSources sources(folder_.path(), "DAN", faults);
  EXPECT_THAT(faults.list(), IsEmpty());
  int buttons = 0, tabs = 0, fields = 0;
  for (const auto &window : sources.language.windows) {
    for (const ControlItem &control : window.controls) {
      EXPECT_NE(control.caption, "Cancel");
      if (control.kind == ControlKind::pageTab) tabs += control.caption == "Bedingungen";
      if (control.kind != ControlKind::button || control.caption != "Verwerfen und schliessen") continue;
      EXPECT_GE(control.box.width(), TextWidth(control.caption));
      buttons++;
    }
    for (const auto &field : window.fields) {
      if (field.caption != "Kunde oder Interessent") continue;
      // The caption has to fit between the left edge and the box. A box that begins at 0 has no
      // such space, so its field is only counted.
      if (field.box.left > 0) EXPECT_GE(field.box.left, TextWidth(field.caption)) << window.name;
      fields++;
    }
  }
  // Without these counts the test would also pass if no caption had been translated, as the loops
  // would then compare nothing.
  EXPECT_GT(buttons, 5);
  EXPECT_GT(tabs, 5);
  EXPECT_GT(fields, 5);
}

TEST_F(LanguageFolder, HasRoomForTheKeysOfADatabaseOnly) {
  std::string keys;
  // The keys K0 to K448 are each valid and have different names, so only their total is wrong: 449
  // new ones on top of those already in the sources.
  for (int i = 0; i < 449; i++) keys += "key K" + std::to_string(i) + ": Code\n";
  EXPECT_THAT(faultsWith("registers/CustVc.txt", keys),
              ElementsAre(EndsWith("more than the 449 that a database can hold")));
}
