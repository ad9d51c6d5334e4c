// Scripts that read records.
#include "database/records/scripts.h"

#include "blocks/SysMakeBlock.h"
#include "database/records/records.h"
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

} // namespace
