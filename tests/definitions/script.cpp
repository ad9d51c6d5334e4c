#include "definitions/script/script.h"

#include "core/date.h"
#include "core/handle.h"
#include "definitions/compiler/vocabulary.h"
#include "definitions/language.h"
#include "definitions/script/builtins.h"
#include "definitions/script/compiler.h"
#include "definitions/script/fault.h"
#include "definitions/script/machine.h"
#include "support/desktop.h"
#include "support/messages.h"
#include "support/paths.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>
#include <sstream>

static int pollsBeforeBreak = 0; // 0: the user never presses Esc

bool PollUserBreak() { return pollsBeforeBreak && --pollsBeforeBreak == 0; }

namespace {

std::string shown; // what the scripts of a test have shown

void Show(std::string_view text) { shown += std::string(text) + "|"; }
int Twice(int number) { return 2 * number; }
int Rooms(ScriptRecord &record) { return record.number; }
// Runs other scripts while one is running, as can happen while a script waits for the user.
void RunAnother() {
  shown += EvalExprStr("2*3").str() + "|";
  RunScriptFile("other.oal");
}
void ShowPlace() {
  const auto [file, line] = RunningScriptPlace();
  shown += file.substr(file.rfind('/') + 1) + ":" + std::to_string(line) + "|";
}
constexpr ScriptBuiltin testBuiltins[] = {{200, BuiltinFor<Show>},
                                          {201, BuiltinFor<Twice>},
                                          {202, BuiltinFor<Rooms>},
                                          {204, BuiltinFor<RunAnother>},
                                          {205, BuiltinFor<ShowPlace>}};

// Runs scripts with the words of the script language, a register of customers with rows, and a few functions that are
// defined here.
class Script : public testing::Test {
protected:
  void SetUp() override {
    Language language;
    language.symbols = VocabularyTable();
    addBuiltin(language.symbols, "SHOW", 200, "\x4", ScriptType::none);
    addBuiltin(language.symbols, "TWICE", 201, "\x2", ScriptType::integer);
    addBuiltin(language.symbols, "MISTAKEN", 202, "\x4", ScriptType::integer); // in fact its function takes a record
    addBuiltin(language.symbols, "ABSENT", 203, "", ScriptType::none);
    addBuiltin(language.symbols, "SHOWRAW", 200, "\x6", ScriptType::none);
    addBuiltin(language.symbols, "RUNANOTHER", 204, "", ScriptType::none);
    addBuiltin(language.symbols, "SHOWPLACE", 205, "", ScriptType::none);
    language.symbols.define("CUSTCLASS", skConstant, 700);
    UseLanguage(std::move(language));

    RecordDesc customers{.number = 7, .name = "Customers", .variable = "CustVc", .size = 36};
    customers.rowsOffset = customers.handleOffset = 32;
    customers.fields = {{"Code", ftCode, 0, 10}, {"Name", ftText, 12, 18}, {"Rows", ftRows, 32}};
    customers.rows = RowDesc{.name = "Rows", .size = 12, .fields = {{"Item", ftText, 0, 10}}};
    DefineRecord(customers);
    DefineRecord({.number = 8, .variable = "OtherVc", .size = 4, .fields = {{"Nr", ftNumber}}});
    RecordDesc events{.number = 9, .variable = "EventVc", .size = 4, .rowsOffset = 0, .handleOffset = 0};
    events.fields = {{"Rows", ftRows}};
    events.rows = RowDesc{.size = 8, .kinds = 2, .fields = {{"Kind", ftInt}, {"Place", ftText, 2, 4}}};
    events.rows->fields.push_back({"Kind", ftInt, 0, 0, 0, 2});
    events.rows->fields.push_back({"Nr", ftInt, 2, 0, 0, 2});
    DefineRecord(events);

    ConnectBuiltins(BuiltinGroup::records, testBuiltins);
    formats = {};
    pollsBeforeBreak = 0;
  }
  void TearDown() override { EXPECT_EQ(M4HandlesInUse(), handles_); }

  static void addBuiltin(SymbolTable &table, std::string_view word, int operation, std::string_view types,
                         ScriptType result) {
    table.define(word, skBuiltin, static_cast<int>(table.builtins.size()));
    table.builtins.push_back({static_cast<std::int16_t>(BuiltinGroup::records), static_cast<std::int16_t>(operation),
                              static_cast<std::int16_t>(table.findOrAdd(types)), 0, static_cast<std::uint8_t>(result)});
  }

  // Runs a script. Returns what it has shown, or the message with which it ended.
  static std::string run(std::string_view program) {
    shown.clear();
    try {
      const CodeBlock code = Compiler(program).script();
      ScriptMachine machine;
      machine.run(code);
      EXPECT_EQ(machine.stack.count(), 0) << program;
      return shown;
    } catch (const ScriptFault &fault) {
      return fault.message;
    }
  }
  static std::string value(std::string_view formula) {
    try {
      const CodeBlock code = Compiler(formula).formula();
      ScriptMachine machine;
      machine.run(code);
      EXPECT_EQ(machine.stack.count(), 1) << formula;
      machine.stack.convertTop(ScriptType::text);
      return std::string(machine.stack.text(0));
    } catch (const ScriptFault &fault) {
      return fault.message;
    }
  }

private:
  std::size_t handles_ = M4HandlesInUse();
};

struct Case {
  std::string_view source, result;
};

constexpr Case formulas[] = {
    {"2*3", "6.00"},
    {"1+2*3-4/8", "6.50"},
    {"2 * -3", "-6.00"},
    {"-(2 + 3) * 2", "-10.00"},
    {"10-3-2", "5.00"},
    {"12.50", "12.50"},
    {"7/0", "0.00"},
    {"1<2", "1"},
    {"1 < > 2", "Illegal expression syntax"},
    {"1 <> 1 OR NOT 2 < 1 AND True", "1"},
    {"True == NOT False", "1"},
    {R"("b" > "ab")", "1"},
    {R"("a" & 1+2 & "b")", "a3.00b"},
    {R"(1 & "x" & True)", "1.00x1"},
    {R"("say ""yes"" \"")", R"(say "yes" ")"},
    {R"("no end)", "no end"},
    {"'A' + ''", "65.00"},
    {R"(CharCode("A") + CharCode(""))", "65"},
    {R"(Length("four"))", "4"},
    {"Round(2.345, 2)", "2.35"},
    {"CustClass / Twice(-1)", "-350"},
    {R"(CustClass / CharCode(""))", "0"},
    {"Twice(2.9) + Twice(-2.9)", "0"},
    {"Twice(40000)", "14464"}, // 16 bits
    {"2 /* two */ + // and\n 3 # comment ! + 1", "6.00"},
    {"custclass", "700"},
    {R"(Nothing & Unsupported("a", "b"))", "00"},

    {"", "Missing operands"},
    {"((((((((((", "Missing operands"},
    {"(1", "Missing ) 1"},
    {"1)", "Illegal expression syntax"},
    {"()", "Unexpected )"},
    {"1 2", "Illegal expression syntax"},
    {"1,000.00", "Illegal expression syntax"},
    {"* 2", "Illegal expression syntax"},
    {"1 +", "Missing operands"},
    {"2 = 3", "Illegal expression syntax"},
    {"Unknown", "Unknown symbol 1:UNKNOWN"},
    {R"(1 + "a")", "Arithmetic operator wants numeric operand 2"},
    {R"(-"a")", "Arithmetic operator wants numeric operand 1"},
    {R"(1 == "1")", "Illegal combination of types in comparison"},
    {"1 AND True", "Got REAL wanted BOOLEAN"},
    {"Twice", "Missing ("},
    {"Twice()", "Unexpected )"},
    {"Twice(1", "Missing)"},
    {"Twice(1, 2)", "Missing)"},
    {"Round(1)", "Missing arguments"},
    {"Round(1 2)", "Missing ,"},
    {R"(Twice("1"))", "Got STRING wanted INTEGER"},
    {R"(Show("a"))", "Instruction in illegal context"},
    {R"(Mistaken("a"))", "Pop_record with wrong datatype"},
};

constexpr Case programs[] = {
    // Variables and blocks
    {R"(BEGIN INTEGER i; REAL r; STRING s; BOOLEAN b; Show(i & "," & r & "," & s & "," & b) END;)", "0,0.00,,0|"},
    {"BEGIN INTEGER i; i = 2.9; Show(i); i = -2.9; Show(i); i = 40000; Show(i) END;", "2|-2|-25536|"},
    {R"(BEGIN INTEGER i, j; i = (j = 3) + 1; i = 2 * (j += 0.5 + i); Show(i & " " & j) END;)", "14 7|"},
    {"BEGIN INTEGER i; i += 1; END;", "Missing = in let statement"},
    {R"(BEGIN INTEGER a; a = 1; BEGIN STRING a, b; a = "in"; Show(a) END; Show(a) END; Show(a))", "Unknown symbol 1:A"},
    {R"(BEGIN STRING s; s = "1234567890123456789012345678901234567890"; s = s & s & "cut"; Show(Length(s)) END;)",
     "80|"},

    // Conditions and loops
    {R"(IFL 1 < 2 THEN Show("a") ELSE Show("b") ENDIFL; IFL 2 < 1 Show("c") ENDIFL; Show("d"))", "a|d|"},
    {R"(BEGIN
          INTEGER i;
          WHILE True DO
            i = i + 1;
            IFL i == 3 BEGIN INTEGER j; WQUIT; END; ENDIFL;
            Show(i)
          WEND;
          Show(i)
        END;)",
     "1|2|3|"},

    // Procedures and functions
    {"FUNCTION INTEGER Fact(INTEGER n) BEGIN Fact = 1; IFL n > 1 Fact = n * Fact(n - 1); ENDIFL; END; Show(Fact(7))",
     "5040|"},
    {R"(FUNCTION STRING None BEGIN END; Show("<" & None & ">"))", "<>|"},
    {R"(FORWARD FUNCTION REAL Next(REAL);
        PROCEDURE P(REAL n) BEGIN Show(Next(n)) END;
        FUNCTION REAL Next(REAL n) BEGIN Next = n + 1; END;
        P(4))",
     "5.00|"},
    {R"(PROCEDURE P(STRING s) BEGIN s = s & " and more"; Show(s) END; P("a"))", "a and more|"},
    {R"(BEGIN
          INTEGER n;
          PROCEDURE Up BEGIN INTEGER before; before = n; n = before + 1; END;
          BEGIN INTEGER n; n = 9; Up END;
          Up
          Show(n)
        END;)",
     "2|"},
    {"PROCEDURE P(INTEGER hidden) BEGIN END; hidden = 1;", "Symbol in illegal context :HIDDEN"},

    // Constants, records, raw texts
    {"ENUM BEGIN A, B = 10, C, D = -2 END; Show(A & B & C & D)", "01011-2|"},
    {R"(BEGIN
          RECORD CustVc c; ROW CustVc r;
          c.Code = "a b"; c.Name = 5;
          r.Item = c.Code & "!";
          PutRow(c, 1, r)
          r.Item = "";
          GetRow(c, 1, r)
          Show(c.Code & " " & c.Name & " " & r.Item & " " & RowCount(c))
        END;)",
     "A_B 5.00 A_B! 2|"},
    {R"(BEGIN ROW EventVc e; e.Place = "Oslo"; Show(e.Kind & e.Place) e.Kind = 2; e.Nr = 7; Show(e.Nr & e.Place) END;)",
     "1Oslo|7|"},
    {R"(PROCEDURE P(RECORD c) BEGIN c.Code = "X"; END;
        BEGIN RECORD CustVc a, CustVc b; P(b) Show(a.Code & b.Code) END;)",
     "X|"},
    {R"(ShowRaw(  "not" a name ) Show(""))", "not a name ||"},
    {"Show(TextOfNumber(0))", "|"},

    // Mistakes
    {"CustClass", "Symbol in illegal context :CUSTCLASS"},
    {"Show", "Missing ("},
    {"5", "Illegal syntax"},
    {"INTEGER i;", "Keyword in illegal context"},
    {"Twice(1)", "Function in illegal context"},
    {"BEGIN INTEGER i; IFL i = 1 THEN ENDIFL; END;", "Got INTEGER wanted BOOLEAN"},
    {"BEGIN INTEGER i; i == 1; END;", "Missing = in let statement"},
    {"BEGIN INTEGER i; i = 1 END;", "; expected"},
    {"BEGIN INTEGER Show; END;", "Illegal as variable name"},
    {"BEGIN RECORD c; END;", "Record fnr missing"},
    {"BEGIN RECORD CustClass c; END;", "Unkown type in Make_var"},
    {"BEGIN ROW OtherVc r; END;", "Unkown type in Make_var"},
    {"BEGIN RECORD OtherVc o; ROW CustVc r; GetRow(o, 0, r) END;", "Pop_row with wrong datatype"},
    {"BEGIN RECORD CustVc a, CustVc b; a = b; END;", "Unkown type in Put_var"},
    {"IFL True", "Missing ENDIFL"},
    {"WHILE True DO", "Missing WEND"},
    {R"(WHILE True Show("a"))", "Expected DO"},
    {"BEGIN", "Missing END"},
    {"ELSE", "ENDIFL or ELSE or ELSE_IFL without preceding IFL"},
    {"WEND;", "WEND or WQUIT without preceding WHILE"},
    {"WHILE True DO ENDIFL;", "Illegal IFL/WHILE construction"},
    {"IFL True ELSE ELSE ENDIFL;", "Illegal IFL/WHILE construction"},
    {"END;", "END without preceding BEGIN"},
    {"WHILE True DO PROCEDURE P BEGIN WQUIT; END; WEND;", "Previous WHILE missing"},
    {"BEGIN RECORD CustVc c; Show(c.Adress) END;", "CustVc has no field Adress"},
    {"BEGIN ROW CustVc r; r.Itm = 5; END;", "CustVc has no field Itm"},
    {"FORWARD PROCEDURE P; P", "Undefined function"},
    {"FORWARD PROCEDURE P; PROCEDURE P(INTEGER i) BEGIN END;", "Illegal function name"},
    {"PROCEDURE P BEGIN END; PROCEDURE P BEGIN END;", "Illegal function name"},
    {"FUNCTION INTEGER F BEGIN END; F = 1;", "Symbol in illegal context :F"},
    {"FUNCTION RECORD F BEGIN END;", "A function has no record or row as its result"},
    {R"(PROCEDURE P(REAL a, REAL b, REAL c, REAL d, REAL e, REAL f, REAL g, REAL h, REAL i, REAL j, REAL k)
        BEGIN END;)",
     "Too many parameters"},
    {"ENUM BEGIN CustClass END;", "ENUM with known symbol"},
    {"ENUM BEGIN A = B END;", "ENUM = with illegal value"},
    {"ENUM BEGIN A = 32767, B END;", "ENUM = with illegal value"},
    {"ENUM BEGIN A;", "Expected END"},
    {"BEGIN EXPORT PROCEDURE P BEGIN END; END;", "Keyword in illegal context"},
    {"EXTERNAL PROCEDURE Away; Away", "Symbol name not found"},
    {"Absent", "This instruction does nothing here"},
    {"PROCEDURE P BEGIN P END; P", "Call stack full"},
    {R"(FUNCTION STRING F(STRING s) BEGIN F = F(s); END; Show(F("")))", "String area full"},
    {"PROCEDURE P(REAL a, REAL b, REAL c) BEGIN P(a, b, c) END; P(1, 2, 3)", "Stack full"},
};

TEST_F(Script, FormulasHaveTheValuesThatPeopleExpect) {
  for (const auto &[source, result] : formulas) EXPECT_EQ(value(source), result) << source;
}

TEST_F(Script, ProgramsDoWhatTheySayOrEndWithAMessage) {
  for (const auto &[source, result] : programs) {
    EXPECT_EQ(run(source), result) << source;
    ResetSymbolTable();
  }
}

std::string Repeated(int times, std::string_view text) {
  std::string all;
  while (times-- > 0) all += text;
  return all;
}

TEST_F(Script, WhatIsTooMuchEndsWithAMessage) {
  EXPECT_EQ(value(Repeated(49, "(") + "1" + Repeated(49, ")")), "1.00");
  EXPECT_EQ(value(Repeated(50, "(") + "1" + Repeated(50, ")")), "Internal operation stack full");
  EXPECT_EQ(value("Length(\"" + Repeated(255, "x") + "\")"), "255");
  EXPECT_EQ(value("\"" + Repeated(256, "x") + "\""), "Too long text");
  EXPECT_EQ(value(Repeated(256, "x")), "Too long name");
  EXPECT_EQ(value(Repeated(400, "9")), "Too large number");
  EXPECT_EQ(run("ShowRaw(" + Repeated(256, "x") + ")"), "Too long text");

  EXPECT_EQ(run(Repeated(99, "IFL True ") + Repeated(99, "ENDIFL;")), "");
  EXPECT_EQ(run(Repeated(100, "IFL True ")), "Internal label stack overflow");
  EXPECT_EQ(run(Repeated(19, "BEGIN ") + Repeated(19, "END;")), "");
  EXPECT_EQ(run(Repeated(20, "BEGIN ")), "Too many blocks in each other");
  EXPECT_EQ(run("BEGIN INTEGER x" + Repeated(99, ", x") + "; x = 1; END;"), "Stack full");
  EXPECT_EQ(run("BEGIN INTEGER x" + Repeated(100, ", x") + "; END;"), "Too many user symbols");
  EXPECT_EQ(run(Repeated(4900, "Show(1)")).size(), 5 * 4900);
  EXPECT_EQ(run(Repeated(5100, "Show(1)")), "Internal code storage full");
}

TEST_F(Script, TheUserCanBreakOffALoop) {
  pollsBeforeBreak = 2;
  EXPECT_EQ(run("WHILE True DO WEND;"), "");
}

// Scripts made of random pieces of others. They have to work or end with a message, and must not leave anything in
// memory.
TEST_F(Script, NoTextDoesHarm) {
  std::vector<std::string> pieces;
  for (const auto &table : {std::span<const Case>(formulas), std::span<const Case>(programs)})
    for (const auto &[source, result] : table)
      for (std::size_t begin = 0, end; begin < source.size(); begin = end) {
        end = std::min(source.find_first_of(" ;(),", begin + 1), source.size());
        pieces.emplace_back(source.substr(begin, end - begin));
      }
  std::mt19937 random(1);
  int worked = 0;
  for (int i = 0; i < 30000; i++) {
    std::string source(programs[random() % std::size(programs)].source);
    for (int changes = 1 + random() % 4; changes-- > 0;) {
      const std::size_t place = random() % (source.size() + 1);
      switch (random() % 4) {
      case 0: source.insert(place, pieces[random() % pieces.size()]); break;
      case 1: source.erase(place, 1 + random() % 12); break;
      case 2: source.insert(place, 1, static_cast<char>(random())); break;
      default: source.insert(place, source.substr(random() % (source.size() + 1), 30));
      }
    }
    pollsBeforeBreak = 1;
    worked += run(source) == shown;
    value(source);
    ResetSymbolTable();
  }
  EXPECT_GT(worked, 500);
}

// All examples in docs/script.md have to compile. An example is a script, or has a formula on each line.
TEST_F(Script, TheExamplesOfThePageCompile) {
  for (const auto &[name, number] : {std::pair("UNITVC", 124), {"INVOICEVC", 5}})
    Symbols().define(name, skConstant, number);
  std::ifstream page(SourceFile("docs/script.md"));
  const std::string text{std::istreambuf_iterator<char>(page), {}};
  int examples = 0;
  for (std::size_t begin = text.find("```\n"), end; begin != text.npos; begin = text.find("```\n", end + 4)) {
    end = text.find("```\n", begin + 4);
    const std::string example = text.substr(begin + 4, end - begin - 4);
    examples++;
    try {
      std::istringstream lines(example);
      if (example.find(';') != example.npos)
        Compiler(example).script();
      else
        for (std::string line; std::getline(lines, line);) Compiler(line).formula();
    } catch (const ScriptFault &fault) {
      ADD_FAILURE() << fault.message << "\n" << fault.source;
    }
  }
  EXPECT_GT(examples, 5);
}

// ---- the calls that the program uses ----------------------------------------------------------------------------

class ScriptCalls : public Script {
protected:
  ScriptCalls() { shownMessages.clear(); }
  std::vector<std::string> messages() {
    std::vector<std::string> all = screen.dialogs.errors;
    for (const ShownMessage &message : shownMessages) all.push_back(message.text);
    return all;
  }
  TestDesktop screen;
};

TEST_F(ScriptCalls, AFormulaWithAMistakeStaysAsItIs) {
  EXPECT_EQ(EvalExprStr("2/3"), "0.66");
  EXPECT_EQ(EvalExprStr("2/3", 5), "0.66666");
  EXPECT_EQ(EvalExprStr("\"a text\""), "a text");
  EXPECT_EQ(EvalExprStr(""), "");
  EXPECT_EQ(EvalExprStr("  "), "  ");
  EXPECT_EQ(messages(), std::vector<std::string>());
  EXPECT_EQ(EvalExprStr("((((((((((("), "(((((((((((");
  EXPECT_EQ(messages(), std::vector<std::string>{"Missing operands. Error in line: ((((((((((("});
}

TEST_F(ScriptCalls, OnlyWhatIsNoNumberIsWorkedOut) {
  struct Entry {
    std::string_view typed, result;
    FieldType type = ftAmount;
  };
  formats.thousandsSeparator = ",";
  for (const auto &[typed, result, type] : {Entry{"1,000.00", "1,000.00"},
                                            {" -12", " -12"},
                                            {"", ""},
                                            {"10+5", "15.00000"},
                                            {"-(2*3)", "-6.00000"},
                                            {"(2*3)", "6.00000"},
                                            {"(12.50)", "(12.50)"},
                                            {"1.2.3", "1.2.3"},
                                            {"12 kr", "12 kr"},
                                            {"10+5", "10+5", ftText},
                                            {"10+5", "10+5", ftNumber}})
    EXPECT_EQ(EntryExpression(type, typed), result) << typed;
  formats.decimalSeparator = ",";
  formats.thousandsSeparator = ".";
  EXPECT_EQ(EntryExpression(ftAmount, "10+5"), "10+5");
}

TEST_F(ScriptCalls, ScriptsOfTheSiteRunFromTheProgramsFolder) {
  screen.folder.write("userspec.oal", "Include(\"constants.oal\")\r\n\r\nInclude(\"SUB\\\\Use.oal\")\r\nShowPlace");
  screen.folder.write("constants.oal", "ENUM BEGIN Seven = 7 END;");
  screen.folder.write("sub/use.oal", "\n\nBEGIN\n  INTEGER i;\n  i = Seven;\n  ShowPlace\n  Show(i)\nEND;");
  shown.clear();
  EXPECT_TRUE(RunScriptFile("userspec.oal"));
  EXPECT_EQ(shown, "use.oal:6|7|userspec.oal:4|");
  EXPECT_EQ(SymbolValue("Seven"), -1); // removed when the script ends
  EXPECT_EQ(messages(), std::vector<std::string>());

  screen.folder.write("itself.oal", "Include(\"itself.oal\")");
  EXPECT_FALSE(RunScriptFile("itself.oal"));
  EXPECT_FALSE(RunScriptFile("absent.oal"));
  screen.folder.write("large.oal", Repeated(65001, " "));
  EXPECT_FALSE(RunScriptFile("large.oal"));
  EXPECT_EQ(messages(), (std::vector<std::string>{"itself.oal, line 1: Call stack full",
                                                  "Error opening file: absent.oal", "To large file: large.oal"}));
}

TEST_F(ScriptCalls, EscInABoxEndsTheScript) {
  screen.folder.write("boxes.oal", "BEGIN WHILE True DO ShowValue(1) WEND; END;");
  screen.dialogs.escapesErrors = true;
  EXPECT_FALSE(RunScriptFile("boxes.oal"));
  EXPECT_EQ(messages().size(), 1u);
}

TEST_F(ScriptCalls, OneScriptRunsWhileAnotherWaits) {
  screen.folder.write("first.oal", R"(ENUM BEGIN A END;
                                      BEGIN INTEGER i; i = 5; Show(i) RunAnother Show(i) Include("rest.oal") END;)");
  screen.folder.write("other.oal", R"(ENUM BEGIN A = 2 END; BEGIN STRING s; s = A; Show("other" & s) END;)");
  screen.folder.write("rest.oal", "Show(A)");
  shown.clear();
  EXPECT_TRUE(RunScriptFile("first.oal"));
  EXPECT_EQ(shown, "5|6.00|other2|5|0|");
}

TEST_F(ScriptCalls, ProceduresOfModulesAreCalledByName) {
  screen.folder.write("sums.oal", "EXPORT FUNCTION REAL Sum(REAL a, REAL b) BEGIN Sum = a + b; END;"
                                  "EXPORT PROCEDURE Greet(STRING name) BEGIN ShowPlace Show(\"Hello \" & name) END;");
  LoadScriptModules(std::vector<std::string>{"absent.oal", "sums.oal"});
  EXPECT_EQ(messages(), std::vector<std::string>{"Error opening file: absent.oal"});
  EXPECT_EQ(run("EXTERNAL FUNCTION REAL Sum(REAL, REAL); EXTERNAL PROCEDURE Greet(STRING);"
                "Sum(1, 1) Show(Sum(1, Sum(2, 3))) Greet(\"Ann\")"),
            "6.00|sums.oal:1|Hello Ann|");
  EXPECT_EQ(run("EXTERNAL FUNCTION REAL Sum(REAL); Show(Sum(1))"), "Symbol name not found"); // wrong number of types
  LoadScriptModules({});
}

} // namespace
