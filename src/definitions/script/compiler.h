// Makes byte code of scripts and formulas in one pass, while reading them. Any mistake throws a ScriptFault.
//
// Keywords, built-ins and constants come from Symbols(). The variables and procedures of a script are known only to its
// compiler, until the end of the block that declares them. Constants of an ENUM list are added to Symbols(), so that
// included scripts know them.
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

  // Call only one of these two, and only once.
  CodeBlock script();  // compiles a script
  CodeBlock formula(); // compiles one expression; running it leaves its value on the stack

private:
  static constexpr int deepestLevel = 19;       // how deep blocks and procedures may be nested
  static constexpr int deepestExpression = 50;  // how deep parentheses, operators and calls may be nested
  static constexpr std::size_t mostOpen = 99;   // how deep IFL, WHILE, blocks and procedures may be nested
  static constexpr std::size_t mostNames = 100; // variables and procedures that exist at the same time
  static constexpr std::size_t mostParameters = 10;

  struct Variable {
    ScriptType type = ScriptType::none;
    int level = 0, place = 0;
  };
  struct Procedure {
    std::string parameters; // one byte for each parameter: its ScriptType
    ScriptType result = ScriptType::none;
    int level = 0;       // nesting depth of its body; 1 for a procedure outside all blocks
    bool byName = false; // declared with EXTERNAL: calls look for its name in the script modules
    Label entry;

    // On the stack, the result lies below the parameters.
    Variable resultVariable() const { return {result, level, -static_cast<int>(parameters.size()) - 1}; }
  };
  struct Declared {
    std::string name;
    Variable variable;
    int procedure = -1; // its index in procedures_; -1 for a variable
  };

  // An IFL, WHILE, block or procedure whose end (ENDIFL, WEND, END) has not been read yet.
  struct Construct {
    enum Kind { condition, loop, block, procedure } kind;
    Label end;             // the first instruction behind the construct
    Label again;           // loop: where the condition is tested
    Label otherwise;       // condition: where to jump if it is false (ELSE or ENDIFL)
    std::size_t names = 0; // how many names exist when a block or procedure begins. Its end removes all later ones
    int number = -1;       // procedure: its index in procedures_
  };

  struct Meaning {
    std::int16_t kind = skNew;
    int value = -1; // value in the symbol table; if `kind` is skDeclared: index in declared_
  };
  // The value that an expression leaves on the stack.
  struct Operand {
    ScriptType type = ScriptType::none;
    bool assignable = false; // the operand is just a variable, so "=" can set it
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
  Operand expression(int above = 0); // stops at an operator whose priority is not higher than `above`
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
  Meaning meaning() const; // meaning of the name that was read last
  bool isKeyword(Keyword word) const;
  bool takeKeyword(Keyword word);
  ScriptType takeType(); // none when the token is not a type
  [[noreturn]] void fail(std::string_view message) const { lexer_.fail(message); }
  [[noreturn]] void failOnName(std::string_view message) const;

  SymbolTable &symbols_;
  Lexer lexer_;
  CodeBlock code_;
  CodeWriter writer_;
  std::vector<Declared> declared_; // searched from the end: an inner declaration hides an outer one
  std::vector<Procedure> procedures_;
  std::vector<Construct> open_;
  int level_ = 0, depth_ = 0;
};
