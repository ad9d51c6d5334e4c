// The numbers that stand for the words of the script language.
//
// The words themselves are in the symbol table of the language file, and can be changed there. Compiler and interpreter
// only use these numbers.
#pragma once

#include <cstdint>

enum class Keyword : std::int16_t {
  Ifl = 3,
  Then = 4,
  Else = 5,
  Endifl = 6,
  While = 7,
  Wend = 8,
  Wquit = 9,
  Integer = 10,
  Begin = 11,
  End = 12,
  Real = 13,
  String = 14,
  Boolean = 15,
  Function = 16,
  Do = 17,
  Forward = 18,
  Enum = 19,
  External = 20,
  Record = 21,
  Procedure = 22,
  Export = 23,
  Row = 24,
};

// Types of values. The table of built-ins uses the same numbers: a built-in with the argument types "\2\4" takes an
// integer and a text.
enum class ScriptType : std::uint8_t {
  none = 0, // for procedures and built-in functions that return no value
  boolean = 1,
  integer = 2, // 16 bits
  real = 3,
  text = 4,
  rawText = 6, // an argument without quotes, such as a field name
  record = 7,
  row = 9,
};

// Operators. Each number is the index in SymbolTable::operators, and stands for the operator in the byte code.
enum class Operator : std::int16_t {
  none = 0,
  multiply = 1,
  divide = 2,
  add = 3,
  subtract = 4,
  join = 5,
  assign = 7,
  greater = 8,
  greaterEqual = 9,
  less = 10,
  lessEqual = 11,
  unequal = 12,
  logicalNot = 13,
  logicalAnd = 14,
  logicalOr = 15,
  negate = 17,
  equal = 18,
  addAssign = 19,
};

enum class OperatorClass : std::int16_t { none = 0, arithmetic = 1, text = 2, comparison = 3, logical = 4 };

// The groups of built-in functions. Each number is the instruction of the byte code that calls functions of this group.
enum class BuiltinGroup : std::int16_t { system = 128, balances = 129, definitions = 130, records = 131 };
