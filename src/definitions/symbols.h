// Names that scripts can use. The built-in ones are loaded from a file; a script adds its own while it is compiled.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum SymbolKind : std::int16_t {
  skBuiltin = 23,  // value: its index in builtins
  skKeyword = 24,  // a word such as WHILE; Symbol::value is its number in `enum Keyword`
  skDeclared = 25, // variable or procedure of a script; value: its index in Compiler::declared_
  skOperator = 28, // a word such as AND; value: its index in operators
  skNew = 29,      // a name without a meaning yet
  skConstant = 30, // register, settings block, window class or member of an ENUM list; value: its number
};

// The language file stores the structures below byte by byte, so their members must not change.
struct Symbol {
  std::int16_t next = -1; // number of the next symbol with the same hash; -1: none
  std::uint16_t name = 0; // where the name begins in SymbolTable::names
  std::int16_t kind = skNew;
  std::int16_t value = -1;
};

// A function that scripts can call, such as Round(3.456, 2). The types of its arguments are a text in the symbol table:
// "\3\2", for a real number and an integer. `arguments` is the number of this text.
struct Builtin {
  std::int16_t opcode = 0, operation = 0;
  std::int16_t arguments = 0;
  std::int16_t unused = 0;
  std::uint8_t result = 0; // ScriptType of the result; 0: no result
  std::uint8_t unused2 = 0;
};

struct OperatorRule {
  std::int16_t priority = 0; // an operator with a higher priority is calculated first
  std::int16_t kind = 0;     // 1 arithmetic, 2 text, 3 comparison, 4 logical
  std::int16_t operands = 0;
  std::int16_t operation = 0; // the Operator that is written into the byte code
  std::int16_t unused = 0;
};

class SymbolTable {
public:
  static constexpr int largestCount = 32767;
  static constexpr std::size_t largestNames = 65535; // bytes that `names` can have

  SymbolTable() { heads.fill(-1); }

  // Both return the number of the symbol. If the name is missing, `find` returns -1, and `findOrAdd` adds it as skNew,
  // or returns -1 when the table is full.
  int find(std::string_view capitals) const;
  int findOrAdd(std::string_view capitals);
  std::string_view nameOf(int symbol) const;
  // Adds the name or gives it another meaning; false when the table is full.
  bool define(std::string_view capitals, SymbolKind kind, int value);

  std::vector<Builtin> builtins;
  std::vector<OperatorRule> operators;
  std::array<std::int16_t, 256> heads; // the first symbol for each hash, -1: none
  std::vector<Symbol> entries;
  std::string names; // every name ends in a zero byte
};

// ---- the table in use ---------------------------------------------------------------------------------------

SymbolTable &Symbols();
void ResetSymbolTable(); // removes all names that scripts have added

// Returns the number behind a name in scripts, such as the window class CUSTOMERCLASS; -1 if the name is unknown. Case
// does not matter.
std::int16_t SymbolValue(std::string_view name);

// The name of a window class in capitals, such as CUSTOMERCLASS; empty when there is none.
std::string_view FindClassName(int value);
