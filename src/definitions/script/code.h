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
  // An operator in a script, such as + or <, becomes two bytes. The first one is `wholes` for integers and booleans,
  // `texts` for texts, or `reals` if one of the values is a real number. The second one is the Operator, such as add or
  // less. The values are taken from the stack, and the result is put there.
  wholes,
  reals,
  texts,

  pushText,    // operand: a text
  pushInteger, // operand: the number, in 16 bits
  pushReal,    // operand: the 8 bytes of a double

  // Operands: the nesting depth of the block that has declared the variable, and the variable's number. Parameters have
  // numbers below 0: the last one is -1.
  pushVariable,
  pushField, // reads a field of a record or row; operands: the variable, the name of the field
  putVariable,
  storeVariable, // leaves the value on the stack too
  putField,      // changes a field of a record or row; operands: the variable, the name of the field

  openFrame,   // begins a block or procedure; operands: its nesting depth, number of parameters
  newVariable, // operands: type of the variable; for a record or row its database table, otherwise 0
  closeFrame,
  drop,    // removes the value on top of the stack
  convert, // converts the value on top of the stack; operand: its new ScriptType
  // Comes after each text that is passed to a procedure: reserves 80 characters for it, as the procedure may replace it
  // by a longer text.
  widenText,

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

  std::string file; // path of the source; empty for a formula that a user has typed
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
  void finish();                     // writes the position of each label into the jumps to it

private:
  struct Place {
    int position = -1;
    std::vector<std::size_t> jumps; // positions of the operands of all jumps to the label
  };
  std::vector<std::uint8_t> &bytes_;
  std::vector<Place> labels_;
};
