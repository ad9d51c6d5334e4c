// Makes byte code of scripts and formulas in one pass, while reading them. Any mistake throws a ScriptFault.
//
// The words of the language come from Symbols(). What a script declares is known to its compiler alone and ends
// with its block; only the constants of an ENUM list are added to the table, for the scripts that it includes.
#pragma once

#include "definitions/script/code.h"
#include "definitions/script/lexer.h"
#include "definitions/symbols.h"

#include <string>
#include <string_view>
#include <vector>

class Compiler {
public:
  // The source has to outlive the compiler.
  Compiler(std::string_view source, std::string file = {});

  // Only one of them, once.
  CodeBlock script();  // statements
  CodeBlock formula(); // one expression; its value is left on the stack

private:
  static constexpr int deepestLevel = 19;       // of blocks and procedures in each other
  static constexpr int deepestExpression = 50;  // parentheses, operators and calls in each other
  static constexpr std::size_t mostOpen = 99;   // constructs in each other
  static constexpr std::size_t mostNames = 100; // known at one place
  static constexpr std::size_t mostParameters = 10;

  struct Variable {
    ScriptType type = ScriptType::none;
    int level = 0, place = 0;
  };
  struct Procedure {
    std::string parameters; // their types as bytes
    ScriptType result = ScriptType::none;
    int level = 0;       // of its body
    bool byName = false; // it stands in a script module
    Label entry;

    // Where its body finds the result: before the parameters.
    Variable resultVariable() const { return {result, level, -static_cast<int>(parameters.size()) - 1}; }
  };
  struct Declared {
    std::string name;
    Variable variable;
    int procedure = -1; // its place in procedures_; -1 for a variable
  };

  // A statement with an end of its own that has not been read yet.
  struct Construct {
    enum Kind { condition, loop, block, procedure } kind;
    Label end;             // where the code goes on behind it
    Label again;           // loop: its condition
    Label otherwise;       // condition: what is done when it is false
    std::size_t names = 0; // block, procedure: how many names were known before it
    int number = -1;       // procedure: its place in procedures_
  };

  struct Meaning {
    std::int16_t kind = skNew;
    int value = -1; // of the symbol; place in declared_ for skDeclared
  };
  // The value that an expression leaves on the stack.
  struct Operand {
    ScriptType type = ScriptType::none;
    bool assignable = false; // it was read from this variable and nothing else
    Variable variable;
  };

  // ---- compiler.cpp: statements and declarations
  void statement();
  void markLine();
  void statementOfDeclared(const Declared &declared);
  void keyword(Keyword word);
  void assignment(const Variable &target);
  void condition();
  void leaveLoop();
  Construct &innermost(Construct::Kind kind);
  void open(Construct construct);
  void endBlock();
  void procedure(Keyword word, bool exported);
  void declaration(bool byName);
  ScriptType resultType(Keyword word);
  std::string procedureName();
  std::string parameterTypes(std::vector<std::string> *names);
  int addProcedure(const std::string &name, Procedure procedure);
  void openFrame(int parameters);
  void localVariables();
  std::string variableName();
  void declare(Declared declared);
  void constants();
  std::string signature(const std::string &name, const Procedure &procedure);

  // ---- expressions.cpp
  Operand expression(int above = 0); // with the operators that bind tighter
  Operand operand();
  Operand named();
  Operand prefixed(Operator sign, const OperatorRule &rule);
  Operand combined(const Operand &left, Operator sign, const OperatorRule &rule);
  Operand variableValue(const Variable &variable);
  void assign(const Operand &left, ScriptType right, Operator sign);
  Operator operatorHere() const;
  const OperatorRule &ruleOf(Operator sign) const;
  ScriptType builtin(int number, bool asStatement);
  ScriptType call(const std::string &name, const Procedure &procedure);
  void arguments(std::string_view types, bool toVariables);
  void convert(ScriptType wanted, ScriptType got);

  // ---- the source
  const Token &token() const { return lexer_.token; }
  void next() { lexer_.next(); }
  bool take(TokenKind kind);
  void expect(TokenKind kind, std::string_view message);
  Meaning meaning() const; // of the name just read
  bool isKeyword(Keyword word) const;
  bool takeKeyword(Keyword word);
  ScriptType takeType(); // none when no type stands here
  [[noreturn]] void fail(std::string_view message) const { lexer_.fail(message); }
  [[noreturn]] void failOnName(std::string_view message) const;

  SymbolTable &symbols_;
  Lexer lexer_;
  CodeBlock code_;
  CodeWriter writer_;
  std::vector<Declared> declared_; // the latest meaning of a name counts
  std::vector<Procedure> procedures_;
  std::vector<Construct> open_;
  int level_ = 0, depth_ = 0;
};
