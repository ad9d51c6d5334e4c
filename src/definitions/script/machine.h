// Runs byte code. Throws a ScriptFault when the code cannot go on.
//
// Every formula and every started script has a machine of its own: a formula can be worked out while a script waits for
// the user. Included scripts, and procedures that are called by name, run on the machine of their caller.
#pragma once

#include "definitions/script/code.h"
#include "definitions/script/stack.h"

#include <array>
#include <memory>
#include <string_view>
#include <vector>

// The scripts whose exported procedures can be called by name, in the order in which they are searched.
using ScriptModules = std::vector<CodeBlock>;
extern std::shared_ptr<const ScriptModules> scriptModules;

class ScriptMachine {
public:
  // The code has to exist until run() returns. A formula leaves only its value on the stack.
  void run(const CodeBlock &code);
  ScriptStack stack;
  bool dividedByZero = false; // a division by zero gives 0, and the script goes on

  // File and line of the source from which the current instruction was made.
  const std::string &file() const { return code_->file; }
  int line() const { return code_->lineAt(position_ - 1); }

private:
  static constexpr int mostCalls = 59;
  static constexpr int levels = 20;

  // The variables of a block or procedure that is running.
  struct Frame {
    std::uint8_t variables;                   // position of the first variable on the stack
    std::uint8_t parameters;                  // number of parameters, which lie just before the variables
    std::array<std::uint8_t, levels> display; // where the variables of each enclosing block begin
  };
  struct ReturnPoint {
    const CodeBlock *code;
    std::size_t position;
  };

  void execute();
  void calculateWholes(Operator operation);
  void calculateReals(Operator operation);
  void calculateTexts(Operator operation);
  void openFrame(int level, int parameters);
  void closeFrame();
  void call(const CodeBlock &code, std::size_t position);
  void callByName(std::string_view signature);
  void include(std::string_view file);
  void callBuiltin(Op group, int operation);
  int place(); // reads which variable an instruction uses; returns its position on the stack
  void jumpTo(std::size_t position);
  void countStep();
  bool leave(); // returns to the caller; false: the script has no caller, and has ended

  int byte() { return code_->bytes[position_++]; }
  int word();
  double real();
  std::string_view text();

  const CodeBlock *code_ = nullptr;
  std::size_t position_ = 0;
  int frameCount_ = 0, callCount_ = 0;
  unsigned steps_ = 0; // calls and backward jumps so far, see countStep
  std::array<Frame, ScriptStack::mostValues> frames_;
  std::array<ReturnPoint, mostCalls> calls_;
  std::vector<std::unique_ptr<CodeBlock>> included_; // included scripts that have not ended yet
  std::shared_ptr<const ScriptModules> modules_; // stay in memory until the script ends, even if new ones are loaded
};
