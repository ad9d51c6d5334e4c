// The words of the definition and script language, from which the symbol table of the language file is made.
//
// Only the build tool and tests use this; the program knows the words from the language file.
#pragma once

#include "definitions/script/words.h"

#include <span>
#include <string_view>

struct KeywordEntry {
  std::string_view word;
  Keyword number;
};
std::span<const KeywordEntry> KeywordVocabulary();

// The table that the compiler goes by, in the order of Operator from 0 on, gaps included.
struct OperatorEntry {
  std::string_view word; // empty for those written with signs
  std::int16_t priority; // the higher binds tighter
  OperatorClass group;
  std::int16_t operands;
  std::int16_t operation; // what the interpreter is told to do
};
std::span<const OperatorEntry> OperatorVocabulary();

struct BuiltinEntry {
  std::string_view word;
  BuiltinGroup group;
  std::int16_t operation;
  std::string_view arguments; // a digit for each: its ScriptType
  ScriptType result;
};
std::span<const BuiltinEntry> BuiltinVocabulary();
