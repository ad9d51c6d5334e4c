// Byte code: what the compiler makes of a script and the interpreter runs.
//
// An instruction is a byte, followed by the operands that the list below names. Words have 16 bits, the lower byte
// first; a name or text has a length byte before its characters.
#pragma once

#include "definitions/script/words.h"

#include <string>
#include <string_view>
#include <vector>

enum class Op : std::uint8_t {
  // Calculations take one or two values from the stack and leave their result. Operand: the Operator.
  wholes, // integers and booleans
  reals,  // reals, and integers, which are converted
  texts,

  pushText,    // operand: a text
  pushInteger, // operand: the number, in 16 bits
  pushReal,    // operand: the 8 bytes of a double

  // Variables. Operands: the level of the block or procedure that has declared the variable, and its number there.
  // Variables have the numbers 0, 1, 2 ... Parameters and results have numbers below 0. An example: a function with two
  // parameters has the second one at -1, the first one at -2, and its result at -3.
  pushVariable,
  pushField, // third operand: the name of the field
  putVariable,
  storeVariable, // leaves the value on the stack too
  putField,      // third operand: the name of the field

  openFrame,   // operands: level, number of parameters
  newVariable, // operands: ScriptType, and for a record or row the register
  closeFrame,
  drop,      // removes the value on top of the stack
  convert,   // operand: the ScriptType to which the top of the stack is converted
  widenText, // makes room on the stack, as the variable may get a longer text

  call,        // operand: position of the procedure in the byte code
  callByName,  // operand: name with signature of a procedure in the script modules
  jump,        // operand: position in the byte code
  jumpIfFalse, // operand: position in the byte code
  leave,       // closes the frame and goes back to the caller
  stop,        // ends a formula, and leaves its value on the stack

  // Calls of built-in functions: one instruction for each BuiltinGroup. Operand: ScriptBuiltin::operation.
  system = 128,
  balances = 129,
  definitions = 130,
  records = 131,
};

struct CodeBlock {
  static constexpr std::size_t largest = 65000; // bytes

  struct Export {
    std::string name; // name and signature
    std::uint16_t position;
  };
  struct Line {
    std::uint16_t position; // where the code of the line begins
    int line;
  };

  std::string file; // path of the source; empty for a typed formula
  std::vector<std::uint8_t> bytes;
  std::vector<Export> exports;
  std::vector<Line> lines;

  int lineAt(std::size_t position) const;
};

// A position in the byte code to which the script jumps. Jumps can be written before the position is known.
struct Label {
  int number = -1;
};

class CodeWriter {
public:
  explicit CodeWriter(std::vector<std::uint8_t> &bytes) : bytes_(bytes) {}

  void op(Op op) { byte(static_cast<int>(op)); }
  void byte(int value) { bytes_.push_back(static_cast<std::uint8_t>(value)); }
  void word(int value);
  void text(std::string_view text); // up to 255 characters
  void real(double value);

  Label newLabel();
  void place(Label label) { labels_[label.number].position = static_cast<int>(bytes_.size()); }
  void jump(Op op, Label label);
  int positionOf(Label label) const { return labels_[label.number].position; } // -1: not known yet
  bool isMissing(Label label) const; // a jump leads to it, but place() was not called
  void finish();                     // writes the positions into the jumps

private:
  struct Place {
    int position = -1;
    std::vector<std::size_t> jumps; // positions of the operands of all jumps to the label
  };
  std::vector<std::uint8_t> &bytes_;
  std::vector<Place> labels_;
};
