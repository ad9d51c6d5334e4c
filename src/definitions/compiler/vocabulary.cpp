/*
 * Builds the symbol table that holds the words of the script language before a script adds its
 * own. The constant arrays below are the source: VocabularyTable goes through keywords, operators,
 * built-in functions and named constants in turn and defines a symbol for each word. A keyword or
 * constant carries its value in the symbol itself. An operator or function symbol carries a
 * position in table.operators or table.builtins, where the details stand, so a symbol and its
 * entry have to be added together.
 */
#include "definitions/compiler/vocabulary.h"

#include "core/text.h"
#include "definitions/compiler/descriptionreader.h"
#include "definitions/script/words.h"
#include "definitions/windowdesc.h"

namespace {

// A word and the number that its symbol gets. Since each entry names its number, the order of the
// keywords does not have to follow the enum.
struct KeywordEntry {
  std::string_view word;
  Keyword number;
};

// The entries stand in the order of `enum Operator` from 0 on, with an empty entry for each unused number.
struct OperatorEntry {
  // Signs get no symbol by name; of the operators only NOT, AND and OR do.
  std::string_view word; // empty if the operator is a sign, such as +
  std::int16_t priority; // a higher one binds tighter
  OperatorClass group;
  // 1 for NOT and for the minus sign of a number, 2 for the other operators in use, and 0 for the
  // open parenthesis and the unused numbers.
  std::int16_t operands;
  std::int16_t operation; // the Operator that is written into the byte code
};

// Describes one function that scripts can call: its name, what it takes and what it returns.
// Procedures have the result `none`.
struct BuiltinEntry {
  std::string_view word;
  BuiltinGroup group;
  // No two entries share a number, not even across groups, so a new function needs one that is
  // still free. The numbers do not follow the order of the list: SimpleRecordBegin has 36 and the
  // Field behind it 28.
  std::int16_t operation;
  // Field has "6222": in Field(Code, ftCode, 5, ffNone) the argument Code has type 6 and the other
  // three have type 2. The length of the text is the number of arguments, and an empty text means
  // that the function takes none.
  std::string_view arguments; // for each argument a digit: its ScriptType
  ScriptType result;
};

// These words are defined as they stand, without UpcasePStr, so a new one has to be written in
// capitals like the rest.
constexpr KeywordEntry keywords[] = {
    {"IFL", Keyword::Ifl},         {"THEN", Keyword::Then},           {"ELSE", Keyword::Else},
    {"ENDIFL", Keyword::Endifl},   {"WHILE", Keyword::While},         {"WEND", Keyword::Wend},
    {"WQUIT", Keyword::Wquit},     {"INTEGER", Keyword::Integer},     {"BEGIN", Keyword::Begin},
    {"END", Keyword::End},         {"REAL", Keyword::Real},           {"STRING", Keyword::String},
    {"BOOLEAN", Keyword::Boolean}, {"FUNCTION", Keyword::Function},   {"DO", Keyword::Do},
    {"FORWARD", Keyword::Forward}, {"ENUM", Keyword::Enum},           {"EXTERNAL", Keyword::External},
    {"RECORD", Keyword::Record},   {"PROCEDURE", Keyword::Procedure}, {"EXPORT", Keyword::Export},
    {"ROW", Keyword::Row},
};

// The priorities make `a + b * 2 > c AND d` work out * (8) first, then + (7), > (5) and AND (3).
// NOT has 4, below the comparisons, so `NOT a > b` means `NOT (a > b)`. Minus stands here twice:
// as a sign it takes one operand and binds tightest with 9, between two values it takes two and
// has 7. For each operator in use, `operation` equals its place in the array, counted from 0: NOT
// stands at 13 and has 13.
constexpr OperatorEntry operators[] = {
    {"", 0, OperatorClass::none, 0, 0},        // an open parenthesis: has the lowest priority
    {"", 8, OperatorClass::arithmetic, 2, 1},  // the operator *
    {"", 8, OperatorClass::arithmetic, 2, 2},  // the operator /, as in 6 / 3
    {"", 7, OperatorClass::arithmetic, 2, 3},  // the operator +
    {"", 7, OperatorClass::arithmetic, 2, 4},  // the operator -, as in 5 - 3
    {"", 6, OperatorClass::text, 2, 5},        // the operator &, which joins two texts
    {"", 0, OperatorClass::none, 0, 0},        // number 6 is not used
    {"", 1, OperatorClass::arithmetic, 2, 7},  // the operator =, which sets a variable
    {"", 5, OperatorClass::comparison, 2, 8},  // the operator >
    {"", 5, OperatorClass::comparison, 2, 9},  // the operator >=
    {"", 5, OperatorClass::comparison, 2, 10}, // the operator <
    {"", 5, OperatorClass::comparison, 2, 11}, // the operator <=
    {"", 5, OperatorClass::comparison, 2, 12}, // the operator <>, which means "not equal"
    {"NOT", 4, OperatorClass::logical, 1, 13}, {"AND", 3, OperatorClass::logical, 2, 14},
    {"OR", 2, OperatorClass::logical, 2, 15},  {"", 0, OperatorClass::none, 0, 0}, // number 16 is not used
    {"", 9, OperatorClass::arithmetic, 1, 17},                                     // the operator -, as in -3
    {"", 5, OperatorClass::comparison, 2, 18},                                     // the operator ==
    {"", 1, OperatorClass::arithmetic, 2, 19},                                     // the operator +=
};

using enum BuiltinGroup;
using enum ScriptType;

// clang-format off
constexpr BuiltinEntry builtins[] = {
    // system
    {"CharCode", system, 4, "4", integer},
    {"True", system, 5, "", boolean},
    {"Nothing", system, 6, "", integer},
    {"False", system, 7, "", boolean},
    {"Length", system, 9, "4", integer},
    {"Unsupported", system, 11, "44", boolean},
    {"ShowValue", system, 12, "3", none},
    {"Round", system, 20, "32", real},

    // account balances
    {"Balance", balances, 14, "4", real},
    {"Change", balances, 15, "4", real},
    {"KeyFigure", balances, 16, "4", real},
    {"ObjectsChange", balances, 19, "44", real},
    {"CodeChange", balances, 21, "44", real},
    {"CodeBalance", balances, 22, "44", real},
    {"DebitBalance", balances, 23, "4", real},
    {"CreditBalance", balances, 24, "4", real},
    {"DebitChange", balances, 25, "4", real},
    {"CreditChange", balances, 26, "4", real},

    // records, blocks, keys, texts and lists
    {"RecordBegin", definitions, 27, "666", none},
    {"SimpleRecordBegin", definitions, 36, "666", none},
    {"Field", definitions, 28, "6222", none},
    {"MainKey", definitions, 29, "62", none},
    {"OtherKey", definitions, 31, "6", none},
    {"KeySegment", definitions, 30, "6", none},
    {"RecordEnd", definitions, 32, "", none},
    {"RowsBegin", definitions, 33, "662", none},
    {"RowField", definitions, 34, "6222", none},
    {"RowKind", definitions, 37, "2", none},
    {"RowsEnd", definitions, 35, "", none},
    {"BlockBegin", definitions, 38, "666", none},
    {"BlockEnd", definitions, 39, "", none},
    {"LangText", definitions, 40, "24", none},
    {"ValuesBegin", definitions, 41, "2", none},
    {"Value", definitions, 42, "24", none},
    {"TextValue", definitions, 90, "42", none},
    {"ValuesEnd", definitions, 43, "", none},
    {"ReportEntry", definitions, 83, "42222", none},
    {"DocumentEntry", definitions, 84, "42222", none},
    {"ExportEntry", definitions, 86, "4222", none},
    {"ImportEntry", definitions, 87, "4222", none},
    {"MaintenanceEntry", definitions, 85, "4222", none},
    {"FavouriteEntry", definitions, 88, "2222", none},
    {"RegisterEntry", definitions, 81, "4422", none},
    {"ModuleEntry", definitions, 80, "4422", none},
    {"WindowEntry", definitions, 82, "422", none},
    {"NumberEntry", definitions, 89, "42", none},
    {"MenuBegin", definitions, 91, "24", none},
    {"MenuItem", definitions, 92, "4222", none},
    {"MenuEnd", definitions, 93, "", none},
    {"ForeignTarget", definitions, 44, "", integer},
    {"BuildTarget", definitions, 101, "4222", none},
    {"Include", definitions, 98, "4", none},
    {"BuildMark", definitions, 99, "", none},
    {"BuildNote", definitions, 100, "4", none},

    // windows
    {"WindowBegin", definitions, 45, "4226", none},
    {"EndRd", definitions, 46, "", none},
    {"WindowRect", definitions, 47, "2222", none},
    {"ListBoxRect", definitions, 78, "2222", none},
    {"WindowLimits", definitions, 48, "2222", none},
    {"WindowRecord", definitions, 49, "6", none},
    {"WindowBlock", definitions, 71, "2", none},
    {"DetailClass", definitions, 51, "2", none},
    {"WindowWord", definitions, 94, "2", none},
    {"WindowPlacement", definitions, 79, "2", none},
    {"WindowNote", definitions, 72, "2", none},
    {"FieldItem", definitions, 50, "22242622", none},
    {"TypedFieldItem", definitions, 70, "2224222622", none},
    {"PeriodItem", definitions, 69, "224", none},
    {"SearchItem", definitions, 55, "4", none},
    {"LinkedField", definitions, 56, "6", none},
    {"TextItem", definitions, 74, "2242", none},
    {"CheckBox", definitions, 63, "22246", none},
    {"RadioButton", definitions, 68, "222246", none},
    {"RadioGroup", definitions, 67, "22224", none},
    {"TabButton", definitions, 77, "2222224", none},
    {"PushButton", definitions, 95, "222224", none},
    {"ScrollBar", definitions, 97, "2222", none},
    {"ListArea", definitions, 52, "2222", none},
    {"MatrixArea", definitions, 57, "222262", none},
    {"MatrixKind", definitions, 58, "6", none},
    {"MatrixClosed", definitions, 59, "6", none},
    {"MatrixScrollBar", definitions, 62, "", none},
    {"MatrixColumn", definitions, 60, "2242622", none},
    {"LabelColumn", definitions, 61, "2242", none},
    {"TypedMatrixColumn", definitions, 75, "22222622", none},
    {"ColumnTab", definitions, 76, "2", none},
    {"ListColumn", definitions, 53, "224626", none},
    {"PlainListColumn", definitions, 54, "22462", none},
    {"TypedListColumn", definitions, 73, "2242626", none},
    {"PageBegin", definitions, 65, "22246", none},
    {"PageTabs", definitions, 66, "22", none},
    {"GroupFrame", definitions, 102, "22224", none},
    {"IconEntry", definitions, 96, "2222224", none},
    {"OwnMenuItem", definitions, 64, "422", none},

    // reports and records
    {"ReportBegin", records, 110, "4", none},
    {"HeaderEnd", records, 116, "", none},
    {"LineBegin", records, 103, "2", none},
    {"LineText", records, 105, "2242", none},
    {"LineEnd", records, 104, "", none},
    {"LightRule", records, 107, "22", none},
    {"BlackRule", records, 109, "22", none},
    {"ReportEnd", records, 108, "", none},
    {"GetRecord", records, 106, "721", boolean},
    {"NextInKey", records, 114, "72", boolean},
    {"RowCount", records, 111, "7", integer},
    {"GetRow", records, 112, "729", none},
    {"PutRow", records, 113, "729", none},
    {"TextOfNumber", records, 115, "2", text},
};

// Named constants that scripts pass to the functions above, such as wtList for the type of a window.
struct ArgumentName {
  std::string_view word;
  int value;
};
// Names with different prefixes share values: ffNone, kaNone, ekNever, alLeft and plChild are all
// 0, so a value alone does not tell what kind of constant it was. The wt names take their values
// from the C++ constants of the same name, so scripts and program agree on them when a number
// changes.
constexpr ArgumentName argumentNames[] = {
    {"ffNone", 0},        {"ffConvCode", 16},   // flags of a field
    {"kaNone", 0},        {"kaAuto", 1},        // kaAuto: new records get the next number
    {"ekNever", 0},       {"ekNew", 2},         {"ekAlways", 3}, // when the user can type into a field
    {"alLeft", 0},        {"alRight", 1},
    {"plChild", 0},       {"plModal", 1},       {"plOwned", 2}, // placement of a window
    {"wtPlain", wtPlain}, {"wtList", wtList},   {"wtPick", wtPick},
    {"wtRecord", wtRecord}, {"wtReport", wtReport}, {"wtBar", wtBar},
    {"wtReportSpec", wtReportSpec}, {"wtExportSpec", wtExportSpec}, {"wtMaintSpec", wtMaintSpec},
    {"wtBlock", wtBlock}, {"wtBlockRows", wtBlockRows}, {"wtForm", wtForm},
};
// clang-format on

} // namespace

// Each call builds a new table and returns it by value, so symbols that a caller adds to one table
// do not show up in the next.
SymbolTable VocabularyTable() {
  SymbolTable table;
  for (const KeywordEntry &entry : keywords) table.define(entry.word, skKeyword, static_cast<int>(entry.number));

  for (const OperatorEntry &entry : operators) {
    // The size before the push is the position that the entry is about to get. The symbol
    // therefore has to be defined first; after the push, NOT would point to 14, which is AND.
    if (!entry.word.empty()) table.define(entry.word, skOperator, static_cast<int>(table.operators.size()));
    // Entries without a word are added too. If they were skipped, the later ones would move up and
    // their positions would no longer match `enum Operator`.
    table.operators.push_back(
        {entry.priority, static_cast<std::int16_t>(entry.group), entry.operands, entry.operation, 0});
  }

  for (const BuiltinEntry &entry : builtins) {
    std::string types; // as bytes, not as digits
    // Turns the digit into its value: the "62" of MainKey becomes the two bytes 6 and 2. This
    // works only for types from 0 to 9, since each argument has a single character.
    for (const char digit : entry.arguments) types += static_cast<char>(digit - '0');
    // As with the operators, the symbol gets the position and not the operation: CharCode is at
    // position 0 but has operation 4. The names are written in mixed case above and are upcased
    // only here.
    table.define(UpcasePStr(entry.word), skBuiltin, static_cast<int>(table.builtins.size()));
    table.builtins.push_back({static_cast<std::int16_t>(entry.group), entry.operation,
                              static_cast<std::int16_t>(table.findOrAdd(types)), 0,
                              static_cast<std::uint8_t>(entry.result), 0});
  }

  // The field types come from the shared list FieldTypeWords, so a type that is added there
  // becomes a constant for scripts without a change here. The prefix is added before upcasing,
  // which makes ftCode into FTCODE.
  for (const FieldTypeWord &type : FieldTypeWords)
    table.define(UpcasePStr("ft" + std::string(type.word)), skConstant, type.type);
  // These constants are the same kind of symbol as the field types, so their names must not clash
  // with an ft name either.
  for (const ArgumentName &name : argumentNames) table.define(UpcasePStr(name.word), skConstant, name.value);
  return table;
}
