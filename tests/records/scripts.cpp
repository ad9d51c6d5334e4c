// Scripts that read records.
#include "database/records/scripts.h"

#include "blocks/SysMakeBlock.h"
#include "database/records/records.h"
#include "definitions/compiler/scriptdefinitions.h"
#include "registers/UnitVc.h"
#include "support/company.h"

#include <gtest/gtest.h>

namespace {

std::string printed;

void LineText(int, int, std::string_view text, int) { printed += std::string(text) + "|"; }
constexpr ScriptBuiltin printing[] = {{105, BuiltinFor<LineText>}};

TEST(Scripts, ReadTheRecordsOfTheCompanyWhenItIsOpened) {
  Company company;
  ConnectBuiltins(BuiltinGroup::records, ScriptRecordCalls());
  ConnectBuiltins(BuiltinGroup::records, printing);
  for (const auto &[code, name] : {std::pair("M", "Metre"), {"H", "Hour"}, {"PC", "Piece"}}) {
    Record<UnitVc> unit;
    unit->Code = code;
    unit->Name = name;
    AddRow(*unit, {.LangCode = "SWE"});
    StoreRecord(unit);
  }
  SysMakeBlock module{.FileName = "print.oal"};
  StoreBlockHandle(SysMakeBlock::number, OwnedHandle(M4HandleFrom(&module, sizeof module)).get());
  company.screen.folder.write("print.oal", "EXPORT PROCEDURE Print(STRING s) BEGIN LineText(0, 0, s, 0) END;");

  printed.clear();
  RunStartScripts(); // there is no userspec.oal yet
  EXPECT_EQ(printed, "");

  company.screen.folder.write("userspec.oal", R"(
    EXTERNAL PROCEDURE Print(STRING);
    BEGIN
      RECORD UnitVc unit, UnitVc from;
      WHILE NextInKey(unit, 0) DO Print(unit.Name & RowCount(unit)) WEND;
      from.Code = "I";
      IFL NOT GetRecord(from, 0, True) THEN Print("none") ENDIFL;
      from.Code = "I";
      IFL GetRecord(from, 0, False) THEN Print(from.Name) ENDIFL;
      WHILE NextInKey(from, 0) DO Print(from.Code) WEND;
    END;)");
  RunStartScripts();
  EXPECT_EQ(printed, "Hour1|Metre1|Piece1|none|Metre|M|PC|");
}

// A script adds a register. When the program starts, the company already has records of it, but the program knows the
// register only after the script has run.
TEST(Scripts, CanAddFieldsToTheirRegisters) {
  Company company;
  ConnectBuiltins(BuiltinGroup::definitions, DefinitionBuiltins());
  ConnectBuiltins(BuiltinGroup::records, ScriptRecordCalls());
  ConnectBuiltins(BuiltinGroup::records, printing);
  const Language before = TheLanguage();
  const auto run = [&](std::string_view fields) {
    UseLanguage(before); // at its start, the program knows nothing of the script
    company.reopen();
    company.screen.folder.write("userspec.oal", fields.empty()
                                                    ? ""
                                                    : "ENUM BEGIN OwnVc = 156 END;\nRecordBegin(OwnVc, OwnVc, own)\n" +
                                                          std::string(fields) +
                                                          "MainKey(Code, kaNone)\nKeySegment(Code)\nRecordEnd\n");
    RunStartScripts();
  };
  const std::string code = "Field(Code, ftCode, 5, ffNone)\n", name = "Field(Name, ftText, 20, ffNone)\n";
  run(code);
  ASSERT_EQ(RecordTypeSize(156), 8);
  for (const char *value : {"A", "B"}) {
    const RecordBuffer record(156);
    F3Set(156, record.get(), "Code", value);
    Recid id;
    StoreRecord(156, record.get(), false, id);
  }
  run(code + name);
  ASSERT_EQ(RecordTypeSize(156), 28);
  EXPECT_EQ(CountRecords(156), 2);
  const RecordBuffer record(156);
  EXPECT_TRUE(ReadNthRecord(156, 2, record.get()));
  EXPECT_EQ(F3Get(156, record.get(), "Code").str() + F3Get(156, record.get(), "Name").str(), "B");

  run(""); // the script is gone, and the records stay
  EXPECT_EQ(RecordTypeSize(156), 0);
  run(code); // an older script, without the field Name that is stored now
  EXPECT_EQ(RecordTypeSize(156), 0);
  run(code + name);
  EXPECT_EQ(CountRecords(156), 2);
  UseLanguage(before);
}

} // namespace
