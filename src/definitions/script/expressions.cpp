// Compiles expressions. The priorities of the operators stand in the symbol table.
#include "definitions/script/compiler.h"

namespace {

bool IsNumber(ScriptType type) { return type == ScriptType::integer || type == ScriptType::real; }

std::string_view WordFor(ScriptType type) {
  switch (type) {
  case ScriptType::none: return "procedure/instruction";
  case ScriptType::boolean: return "BOOLEAN";
  case ScriptType::integer: return "INTEGER";
  case ScriptType::real: return "REAL";
  case ScriptType::text: return "STRING";
  default: return {}; // records and rows: cannot be converted
  }
}

} // namespace

// Compiles the whole source as one expression that ends in Op::stop. Whatever is left behind the
// expression fails, and so does a result without a word in WordFor(), such as a whole record, or a
// call that gives no value.
CodeBlock Compiler::formula() {
  next();
  const ScriptType type = expression().type;
  const bool hasText = type != ScriptType::none && !WordFor(type).empty();
  if (token().kind != TokenKind::end || !hasText) fail("Illegal expression syntax");
  writer_.op(Op::stop);
  writer_.finish();
  // Hands the byte code over and leaves code_ moved from, so each formula needs its own Compiler.
  return std::move(code_);
}

// Converts the value on top of the stack to the wanted type: numbers and booleans to text, integers to reals, reals to
// integers. Fails for all other types.
void Compiler::convert(ScriptType wanted, ScriptType got) {
  // Equal types need no instruction, and this also lets records through unchanged. A call without
  // a result has left no value to use, so `none` has to go on to the failure below, even if `none`
  // is wanted.
  if (wanted == got && got != ScriptType::none) return;
  if (WordFor(wanted).empty() || WordFor(got).empty()) fail("Co_typ_match with unknown types");
  // A boolean is not a number here: it becomes a text, but nothing else becomes a boolean. NOT 1
  // therefore fails with "Got REAL wanted BOOLEAN".
  const bool possible = wanted == ScriptType::text ? got != ScriptType::none : IsNumber(wanted) && IsNumber(got);
  if (!possible) fail("Got " + std::string(WordFor(got)) + " wanted " + std::string(WordFor(wanted)));
  writer_.op(Op::convert);
  writer_.byte(static_cast<int>(wanted));
}

// ---- operators -----------------------------------------------------------------------------------------------

Operator Compiler::operatorHere() const {
  if (token().kind == TokenKind::sign) return token().sign;
  if (token().kind != TokenKind::name) return Operator::none;
  // Some operators are written as words. The lexer delivers them as names, and the symbol table
  // tells them from variables and built-ins.
  const Meaning here = meaning();
  return here.kind == skOperator ? static_cast<Operator>(here.value) : Operator::none;
}

const OperatorRule &Compiler::ruleOf(Operator sign) const {
  // Stands in for operators beyond the end of the table. It is static because the function returns
  // a reference to it.
  static constexpr OperatorRule none;
  const auto place = static_cast<std::size_t>(sign);
  return place < symbols_.operators.size() ? symbols_.operators[place] : none;
}

// Takes operators as long as their priority is higher than `above`. If * ranks higher than +, then
// in 1+2*3 the right operand of + is read by a nested call, which takes 2*3 before it returns. In
// 8-4-2 the nested call stops at the second minus, because equal priority is not enough, and the
// loop here goes on with (8-4)-2.
Compiler::Operand Compiler::expression(int above) {
  // Parentheses, right operands, prefix operators and arguments each nest another call, so this
  // limits the recursion.
  if (++depth_ > deepestExpression) fail("Internal operation stack full");
  Operand value = operand();
  for (;;) {
    const Operator sign = operatorHere();
    const OperatorRule &rule = ruleOf(sign);
    // Anything else, such as ")" or ",", ends the expression and stays the current token, for the
    // caller to check.
    if (rule.operands != 2 || rule.priority <= above) break;
    next();
    value = combined(value, sign, rule);
  }
  depth_--;
  return value;
}

// An operator that stands before its only operand, such as a minus or NOT.
Compiler::Operand Compiler::prefixed(Operator sign, const OperatorRule &rule) {
  next();
  // Reading the operand with the operator's own priority leaves weaker operators to the caller: in
  // -a+b, the minus takes a alone if it ranks above the plus.
  const ScriptType type = expression(rule.priority).type;
  if (sign == Operator::logicalNot)
    convert(ScriptType::boolean, type);
  else if (!IsNumber(type))
    fail("Arithmetic operator wants numeric operand 1");
  writer_.op(type == ScriptType::real ? Op::reals : Op::wholes);
  writer_.byte(rule.operation);
  return {type};
}

// Works on a left operand whose value is already on the stack, with the current token just behind
// the sign. The code comes out in the order left, right, operation. For an integer n, n-1 pushes
// n, pushes 1 as a real, and then subtracts with Op::reals.
Compiler::Operand Compiler::combined(const Operand &left, Operator sign, const OperatorRule &rule) {
  const auto group = static_cast<OperatorClass>(rule.kind);
  // Only the top of the stack can be converted. So the left operand is converted before the right one is pushed.
  if (group == OperatorClass::text) convert(ScriptType::text, left.type);
  if (group == OperatorClass::logical) convert(ScriptType::boolean, left.type);
  // The right operand is compiled without a jump around it, so it is also worked out when the left
  // side of a logical operator has already decided the result.
  const ScriptType right = expression(rule.priority).type;

  const bool numbers = IsNumber(left.type) && IsNumber(right);
  // One real operand makes the whole calculation real. The integer beside it needs no conversion,
  // as calculateReals() reads both operands with stack.real().
  Op op = left.type == ScriptType::real || right == ScriptType::real ? Op::reals : Op::wholes;
  ScriptType result = ScriptType::boolean;
  switch (group) {
  case OperatorClass::arithmetic:
    if (!IsNumber(left.type)) fail("Arithmetic operator wants numeric operand 1");
    if (!numbers) fail("Arithmetic operator wants numeric operand 2");
    // Both operands are on the stack by now, the left one with the old value of the variable. Only
    // numeric variables get this far.
    if (sign == Operator::assign || sign == Operator::addAssign) {
      assign(left, right, sign);
      return {left.type};
    }
    result = op == Op::reals ? ScriptType::real : ScriptType::integer;
    break;
  case OperatorClass::text:
    convert(ScriptType::text, right);
    op = Op::texts;
    result = ScriptType::text;
    break;
  case OperatorClass::comparison:
    // Comparisons convert nothing: two texts, two numbers or two booleans are accepted, and "A" ==
    // 1 fails.
    if (left.type == ScriptType::text && right == ScriptType::text)
      op = Op::texts;
    else if (!numbers && (left.type != ScriptType::boolean || right != ScriptType::boolean))
      fail("Illegal combination of types in comparison");
    break;
  case OperatorClass::logical: convert(ScriptType::boolean, right); break;
  default: fail("Illegal expression syntax");
  }
  writer_.op(op);
  writer_.byte(rule.operation);
  return {result};
}

// "=" and "+=" inside an expression set the variable on their left. Their value is the new value of the variable.
void Compiler::assign(const Operand &left, ScriptType right, Operator sign) {
  if (!left.assignable) fail("Illegal expression syntax");
  if (sign == Operator::assign) convert(left.type, right);
  // The type in which "+=" adds. For an integer n with the value 2, n += 1.5 adds 2 and 1.5 as
  // reals, and the sum 3.5 is converted to an integer before it is stored. For "=", the right side
  // already has the type of the variable.
  const ScriptType sum = right == ScriptType::real ? right : left.type;
  const ScriptType result = sign == Operator::assign ? left.type : sum;
  writer_.op(result == ScriptType::real ? Op::reals : Op::wholes);
  // For "=", the machine drops the old value of the variable and keeps the new one. So both signs
  // leave one value on the stack, and storeVariable does not remove it.
  writer_.byte(static_cast<int>(sign == Operator::assign ? Operator::assign : Operator::add));
  convert(left.type, result);
  writer_.op(Op::storeVariable);
  writer_.byte(left.variable.level);
  writer_.byte(left.variable.place);
}

// ---- operands ------------------------------------------------------------------------------------------------

Compiler::Operand Compiler::operand() {
  switch (token().kind) {
  case TokenKind::number:
    // Written numbers are pushed as reals even when they are whole. Where an integer is wanted,
    // convert() adds an instruction for it.
    writer_.op(Op::pushReal);
    writer_.real(token().number);
    next();
    return {ScriptType::real};
  case TokenKind::text:
    writer_.op(Op::pushText);
    writer_.text(token().text);
    next();
    return {ScriptType::text};
  case TokenKind::open: {
    next();
    const ScriptType type = expression().type;
    expect(TokenKind::close, "Missing ) 1");
    return {type};
  }
  case TokenKind::close: fail("Unexpected )");
  case TokenKind::sign:
    // A minus in this place has no left operand, so it stands for negate, which has a rule of its
    // own. Other signs cannot begin an operand, not even a plus.
    if (token().sign == Operator::subtract) return prefixed(Operator::negate, ruleOf(Operator::negate));
    fail("Illegal expression syntax");
  case TokenKind::name: return named();
  default: fail("Missing operands");
  }
}

Compiler::Operand Compiler::named() {
  const Meaning here = meaning();
  switch (here.kind) {
  case skBuiltin: return {builtin(here.value, false)};
  case skConstant:
    writer_.op(Op::pushInteger);
    writer_.word(here.value);
    next();
    return {ScriptType::integer};
  case skDeclared: {
    const Declared &declared = declared_[here.value];
    // A negative procedure number marks a variable.
    if (declared.procedure < 0) return variableValue(declared.variable);
    return {call(declared.name, procedures_[declared.procedure])};
  }
  case skOperator: {
    const auto sign = static_cast<Operator>(here.value);
    if (ruleOf(sign).operands == 1) return prefixed(sign, ruleOf(sign));
    fail("Illegal expression syntax");
  }
  case skNew: failOnName("Unknown symbol 1:");
  default: fail("Missing operands");
  }
}

// Pushes the value of a variable, or of a field, as in cust.Name. Fields are always pushed as texts.
Compiler::Operand Compiler::variableValue(const Variable &variable) {
  next();
  const bool isRecord = variable.type == ScriptType::record || variable.type == ScriptType::row;
  // A point is taken as part of the operand only behind a record or row.
  const bool isField = isRecord && token().kind == TokenKind::point;
  writer_.op(isField ? Op::pushField : Op::pushVariable);
  writer_.byte(variable.level);
  writer_.byte(variable.place);
  if (!isField) return {variable.type, true, variable};
  // The current token is still the point, so the lexer stands at the first character of the field
  // name. Calling next() earlier would turn the name into a token and lose it for fieldName().
  writer_.text(lexer_.fieldName());
  next();
  return {ScriptType::text};
}

// ---- calls ---------------------------------------------------------------------------------------------------

ScriptType Compiler::builtin(int number, bool asStatement) {
  if (number < 0 || number >= static_cast<int>(symbols_.builtins.size())) failOnName("Unknown symbol 2:");
  const Builtin &builtin = symbols_.builtins[number];
  const auto result = static_cast<ScriptType>(builtin.result);
  if (asStatement && result != ScriptType::none) fail("Function in illegal context");
  if (!asStatement && result == ScriptType::none) fail("Instruction in illegal context");
  // The opcode comes from the symbol table and is written as it stands. The machine expects an
  // operation byte behind it, so opcodes outside the range of the built-in groups are refused.
  if (builtin.opcode < static_cast<int>(Op::system) || builtin.opcode > static_cast<int>(Op::records))
    failOnName("Unknown symbol 2:");
  arguments(symbols_.nameOf(builtin.arguments), false);
  writer_.op(static_cast<Op>(builtin.opcode));
  writer_.byte(builtin.operation);
  return result;
}

// First reserves room for the result on the stack, and then pushes the arguments. So the result stays on the stack when
// the arguments are removed.
ScriptType Compiler::call(const std::string &name, const Procedure &procedure) {
  if (procedure.result != ScriptType::none) {
    writer_.op(Op::newVariable);
    writer_.byte(static_cast<int>(procedure.result));
    writer_.word(0);
  }
  arguments(procedure.parameters, true);
  // A procedure called by name is looked up by its signature while the script runs. The others are
  // called by their position in this code.
  if (procedure.byName) {
    writer_.op(Op::callByName);
    writer_.text(signature(name, procedure));
  } else {
    writer_.jump(Op::call, procedure.entry);
  }
  return procedure.result;
}

// Reads the name of a built-in or procedure, and its arguments in parentheses. A call without arguments has no
// parentheses.
void Compiler::arguments(std::string_view types, bool toVariables) {
  // Each character of `types` is the ScriptType of one argument.
  if (types.empty()) return next();
  next();
  if (token().kind != TokenKind::open) fail("Missing (");
  for (std::size_t i = 0; i < types.size(); i++) {
    if (i > 0 && token().kind != TokenKind::comma)
      fail(token().kind == TokenKind::close ? "Missing arguments" : "Missing ,");
    const auto type = static_cast<ScriptType>(types[i]);
    if (type == ScriptType::rawText) { // an argument without quotes, such as a field name
      writer_.op(Op::pushText);
      // The current token is "(" or ",", and the lexer stands right behind it. The raw characters
      // have to be fetched before next() cuts them into tokens.
      writer_.text(lexer_.rawArgument());
      next();
      continue;
    }
    next();
    convert(type, expression().type);
    // Set by call() alone: its arguments become the parameters of a procedure, which are used as
    // variables.
    if (toVariables && type == ScriptType::text) writer_.op(Op::widenText);
  }
  expect(TokenKind::close, "Missing)");
}
