/*
 * Executes byte code on a stack of values. run() opens the outermost frame, and execute() fetches
 * one instruction after another; each reads its operands from the bytes behind it, in exactly the
 * order in which the compiler wrote them. code_ and position_ say where the machine is, calls_
 * holds the places to return to, and frames_ tells where the variables of the open blocks begin on
 * the stack. Calls by name and included scripts switch code_ to another block, and leave()
 * switches it back.
 */
#include "definitions/script/machine.h"

#include "definitions/needs.h"
#include "definitions/script/builtins.h"
#include "definitions/script/compiler.h"
#include "definitions/script/fault.h"
#include "definitions/script/source.h"

#include <cstring>

std::shared_ptr<const ScriptModules> scriptModules = std::make_shared<ScriptModules>();

namespace {

const ScriptMachine *running; // the innermost machine that is running; null: none

[[noreturn]] void Fail(std::string_view message) { throw ScriptFault{std::string(message)}; }

template <class T> bool Compare(Operator operation, const T &left, const T &right) {
  switch (operation) {
  case Operator::greater: return left > right;
  case Operator::greaterEqual: return left >= right;
  case Operator::less: return left < right;
  case Operator::lessEqual: return left <= right;
  case Operator::unequal: return left != right;
  // Also stands for the equality operator.
  default: return left == right;
  }
}

} // namespace

ScriptPlace RunningScriptPlace() { return running ? ScriptPlace{running->file(), running->line()} : ScriptPlace(); }

void ScriptMachine::run(const CodeBlock &code) {
  // Remembers the outer machine before `running` changes, and restores it when run() is left, also
  // by an exception. Machines can be nested, as a formula may be worked out while a script waits.
  struct Innermost {
    const ScriptMachine *outer = running;
    ~Innermost() { running = outer; }
  } innermost;
  running = this;

  code_ = &code;
  try {
    openFrame(0, 0);
    execute();
  } catch (ScriptFault &fault) {
    // A mistake found while compiling an included script already has its own file and line, and
    // keeps them.
    if (!fault.line) { // the script failed while it was running: adds the current line
      fault.file = file();
      fault.line = line();
    }
    throw;
  }
}

// ---- operands ------------------------------------------------------------------------------------------------

int ScriptMachine::word() {
  // The low byte comes first: the bytes 0x34 0x12 give 0x1234. It is read in a statement of its
  // own, because C++ does not fix which side of | is evaluated first.
  const int low = byte();
  return low | byte() << 8;
}

double ScriptMachine::real() {
  double value;
  // Copies the bytes because a real can lie at any position in the code, without the alignment of
  // a double.
  std::memcpy(&value, &code_->bytes[position_], sizeof value);
  position_ += sizeof value;
  return value;
}

std::string_view ScriptMachine::text() {
  const int length = byte();
  const auto *characters = reinterpret_cast<const char *>(&code_->bytes[position_]);
  position_ += length;
  // The view points into the code block itself, so it is valid only as long as that block exists.
  return {characters, static_cast<std::size_t>(length)};
}

int ScriptMachine::place() {
  const int level = byte();
  // The offset is signed, so it also reaches the parameters in front of the variables. If the
  // variables of a level begin at 10, the byte 255 means -1 and gives position 9, the last
  // parameter.
  return frames_[frameCount_ - 1].display[level] + static_cast<std::int8_t>(byte());
}

// ---- the loop ------------------------------------------------------------------------------------------------

void ScriptMachine::execute() {
  for (;;) {
    const auto op = static_cast<Op>(byte());
    switch (op) {
    case Op::wholes: calculateWholes(static_cast<Operator>(byte())); break;
    case Op::reals: calculateReals(static_cast<Operator>(byte())); break;
    case Op::texts: calculateTexts(static_cast<Operator>(byte())); break;

    case Op::pushText: stack.push(text()); break;
    case Op::pushInteger: stack.push(word()); break;
    case Op::pushReal: stack.push(real()); break;

    case Op::pushVariable: stack.pushCopy(place()); break;
    case Op::storeVariable: stack.store(place()); break;
    case Op::putVariable:
      // Unlike storeVariable, which leaves the value for the expression around it, this also
      // removes the value.
      stack.store(place());
      stack.drop();
      break;
    case Op::pushField: {
      // place() and text() both move position_. Reading the place first keeps the order of the
      // bytes, as C++ does not fix the order in which arguments are evaluated.
      const int variable = place();
      stack.push(stack.field(variable, text()).view());
      break;
    }
    case Op::putField: {
      const int variable = place();
      stack.setField(variable, text(), stack.text(stack.count() - 1));
      stack.drop();
      break;
    }

    case Op::openFrame: {
      const int level = byte();
      openFrame(level, byte());
      break;
    }
    case Op::newVariable: {
      const auto type = static_cast<ScriptType>(byte());
      stack.pushVariable(type, static_cast<Register>(word()));
      break;
    }
    case Op::closeFrame: closeFrame(); break;
    case Op::drop: stack.drop(); break;
    case Op::convert: stack.convertTop(static_cast<ScriptType>(byte())); break;
    case Op::widenText: stack.widenTopText(); break;

    case Op::call: {
      const int position = word();
      call(*code_, position);
      break;
    }
    case Op::callByName: callByName(text()); break;
    case Op::jump: jumpTo(word()); break;
    case Op::jumpIfFalse: {
      // The target is read even if there is no jump, so that position_ gets past it.
      const int position = word();
      const bool condition = stack.boolean(stack.count() - 1);
      stack.drop();
      if (!condition) jumpTo(position);
      break;
    }
    case Op::leave:
      if (!leave()) return;
      break;
    // Leaves the frame open: closeFrame() would also drop the result of the formula.
    case Op::stop: return;

    case Op::system:
    case Op::balances:
    case Op::definitions:
    case Op::records: callBuiltin(op, byte()); break;
    }
  }
}

// ---- calculating ---------------------------------------------------------------------------------------------

// Integers have 16 bits and wrap around.
void ScriptMachine::calculateWholes(Operator operation) {
  const int top = stack.count() - 1;
  const int right = stack.whole(top);
  if (operation == Operator::logicalNot || operation == Operator::negate) {
    stack.drop();
    if (operation == Operator::negate)
      stack.push(-right);
    else
      stack.push(right == 0);
    return;
  }
  const int left = stack.whole(top - 1);
  stack.drop(2);
  switch (operation) {
  case Operator::multiply: return stack.push(left * right);
  case Operator::divide: dividedByZero |= right == 0; return stack.push(right ? left / right : 0);
  case Operator::add: return stack.push(left + right);
  case Operator::subtract: return stack.push(left - right);
  // Drops the old value of the variable, which the compiler has pushed as the left operand.
  case Operator::assign: return stack.push(right);
  case Operator::logicalAnd: return stack.push((left & right) != 0);
  case Operator::logicalOr: return stack.push((left | right) != 0);
  default: stack.push(Compare(operation, left, right));
  }
}

void ScriptMachine::calculateReals(Operator operation) {
  const int top = stack.count() - 1;
  const double right = stack.real(top);
  if (operation == Operator::negate) {
    stack.drop();
    return stack.push(-right);
  }
  const double left = stack.real(top - 1);
  stack.drop(2);
  switch (operation) {
  case Operator::multiply: return stack.push(left * right);
  case Operator::divide: dividedByZero |= right == 0; return stack.push(right == 0 ? 0 : left / right);
  case Operator::add: return stack.push(left + right);
  case Operator::subtract: return stack.push(left - right);
  case Operator::assign: return stack.push(right);
  default: stack.push(Compare(operation, left, right));
  }
}

void ScriptMachine::calculateTexts(Operator operation) {
  if (operation == Operator::join) return stack.joinTexts();
  const int top = stack.count() - 1;
  // The texts are compared while they are still on the stack, and dropped afterwards.
  const bool result = Compare(operation, stack.text(top - 1), stack.text(top));
  stack.drop(2);
  stack.push(result);
}

// ---- frames and calls ----------------------------------------------------------------------------------------

void ScriptMachine::openFrame(int level, int parameters) {
  if (frameCount_ == static_cast<int>(frames_.size())) Fail("Stack full");
  Frame &frame = frames_[frameCount_];
  // The copy gives the new block access to the variables of the blocks around it. Only the entry
  // of its own level is replaced, so a procedure that calls itself gets fresh variables, and the
  // caller's frame keeps its own display.
  if (frameCount_ > 0) frame.display = frames_[frameCount_ - 1].display;
  // Positions are kept in one byte, which suffices only while the stack holds no more than 255
  // values.
  frame.variables = frame.display[level] = static_cast<std::uint8_t>(stack.count());
  frame.parameters = static_cast<std::uint8_t>(parameters);
  frameCount_++;
}

void ScriptMachine::closeFrame() {
  const Frame &frame = frames_[--frameCount_];
  // Removes the parameters along with the variables. With variables from 10 and 2 parameters, 8
  // values remain, and the result that was reserved before the arguments is on top, at position 7.
  stack.dropTo(frame.variables - frame.parameters);
}

void ScriptMachine::call(const CodeBlock &code, std::size_t position) {
  if (callCount_ == mostCalls) Fail("Call stack full");
  countStep();
  // position_ is already behind the operands of the calling instruction, so the caller later goes
  // on with the next one.
  calls_[callCount_++] = {code_, position_};
  code_ = &code;
  position_ = position;
}

bool ScriptMachine::leave() {
  closeFrame();
  // Without a caller, the outermost script has ended.
  if (callCount_ == 0) return false;
  const CodeBlock *left = code_;
  code_ = calls_[--callCount_].code;
  position_ = calls_[callCount_].position;
  // An included script is freed when control goes back to another block. Its own procedures return
  // within the same block, so they do not free it. code_ has been switched before, and no longer
  // points to the freed block.
  if (left != code_ && !included_.empty() && left == included_.back().get()) included_.pop_back();
  return true;
}

void ScriptMachine::callByName(std::string_view signature) {
  // The first call by name fixes the list for this machine. A signature that occurs in several
  // modules is taken from the first of them.
  if (!modules_) modules_ = scriptModules;
  for (const CodeBlock &module : *modules_)
    for (const CodeBlock::Export &procedure : module.exports)
      if (procedure.name == signature) return call(module, procedure.position);
  Fail("Symbol name not found");
}

void ScriptMachine::include(std::string_view name) {
  const ScriptSource source = ReadScriptSource(name, file());
  // Each block is allocated separately, because code_ and calls_ keep pointers to blocks, and
  // these must stay valid when the vector grows.
  included_.push_back(std::make_unique<CodeBlock>(Compiler(source.text, source.file).script()));
  call(*included_.back(), 0);
  // Gives the included script its own variables at level 0. leave() closes this frame when the
  // script ends.
  openFrame(0, 0);
}

void ScriptMachine::jumpTo(std::size_t position) {
  // A loop has to jump back at some point, so even an endless one gets to the test for Esc.
  if (position < position_) countStep();
  position_ = position;
}

// Counts the calls and the jumps back. Every 4096 steps, checks whether the user has pressed Esc to stop the script.
void ScriptMachine::countStep() {
  if (++steps_ % 4096 == 0 && PollUserBreak()) throw ScriptFault{};
}

void ScriptMachine::callBuiltin(Op group, int operation) {
  constexpr int includeScript = 98; // number of the built-in Include
  // Handled here because it changes code_ and the frames, while other built-ins receive just the
  // stack.
  if (group == Op::definitions && operation == includeScript) {
    // Copies the name before its value is dropped from the stack.
    const std::string name(stack.text(stack.count() - 1));
    stack.drop();
    return include(name);
  }
  const BuiltinCall builtin = FindBuiltin(static_cast<BuiltinGroup>(group), static_cast<std::uint8_t>(operation));
  if (!builtin) Fail("This instruction does nothing here");
  builtin(stack);
}
