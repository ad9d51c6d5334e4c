/*
 * Compiles the statements and declarations of a script in one pass, writing the byte code while
 * the tokens are read. script() calls statement() until the source ends, and each handler expects
 * its first token to be loaded already. declared_ holds the names in scope and open_ the
 * constructs that still wait for their end; closing a block or procedure shortens both. Jumps to
 * places further down go through labels, which get their positions at the very end. A mistake
 * throws at once, so no half-finished code is returned.
 */
#include "definitions/script/compiler.h"

#include <cmath>

Compiler::Compiler(std::string_view source, std::string file)
    : symbols_(Symbols()), lexer_(source, file), writer_(code_.bytes) {
  // lexer_ has received `file` in the initialiser list, so it can be moved now. writer_ refers to
  // code_.bytes, which is why the class declares code_ before it.
  code_.file = std::move(file);
}

CodeBlock Compiler::script() {
  next();
  while (token().kind != TokenKind::end) {
    markLine();
    statement();
    // The limit lies below 65536, so that positions in the code still fit the 16-bit operands of
    // jumps.
    if (code_.bytes.size() >= CodeBlock::largest) fail("Internal code storage full");
  }
  if (!open_.empty()) {
    // Indexed by Construct::Kind, so both must keep the same order.
    static constexpr std::string_view missing[] = {"Missing ENDIFL", "Missing WEND", "Missing END", "Missing END"};
    fail(missing[open_.back().kind]);
  }
  writer_.op(Op::leave);
  // The labels of the other constructs need no check, as open_ is empty and their ends have placed
  // them. A FORWARD without a definition passes as long as no jump leads to it.
  for (const Procedure &procedure : procedures_)
    if (writer_.isMissing(procedure.entry)) fail("Undefined function");
  // Must come before the move, as writer_ changes the bytes inside code_.
  writer_.finish();
  return std::move(code_);
}

// Statements on the same line share one entry. Entries are added as the code grows, so their
// positions are in the order that lineAt() needs for its search.
void Compiler::markLine() {
  if (code_.lines.empty() || code_.lines.back().line != lexer_.line())
    code_.lines.push_back({static_cast<std::uint16_t>(code_.bytes.size()), lexer_.line()});
}

// ---- the source ----------------------------------------------------------------------------------------------

bool Compiler::take(TokenKind kind) {
  if (token().kind != kind) return false;
  next();
  return true;
}

void Compiler::expect(TokenKind kind, std::string_view message) {
  if (!take(kind)) fail(message);
}

// The current token must be a name. An unknown one gives skNew with the value -1.
Compiler::Meaning Compiler::meaning() const {
  const std::string_view name = token().text;
  for (std::size_t i = declared_.size(); i-- > 0;)
    if (declared_[i].name == name) return {skDeclared, static_cast<int>(i)};
  const int symbol = symbols_.find(name);
  // An skDeclared entry of the symbol table counts as unknown, because with this kind callers use
  // the value as an index in declared_.
  if (symbol < 0 || symbols_.entries[symbol].kind == skDeclared) return {};
  return {symbols_.entries[symbol].kind, symbols_.entries[symbol].value};
}

bool Compiler::isKeyword(Keyword word) const {
  if (token().kind != TokenKind::name) return false;
  const Meaning here = meaning();
  return here.kind == skKeyword && here.value == static_cast<int>(word);
}

bool Compiler::takeKeyword(Keyword word) {
  if (!isKeyword(word)) return false;
  next();
  return true;
}

ScriptType Compiler::takeType() {
  static constexpr std::pair<Keyword, ScriptType> types[] = {
      {Keyword::Boolean, ScriptType::boolean}, {Keyword::Integer, ScriptType::integer},
      {Keyword::Real, ScriptType::real},       {Keyword::String, ScriptType::text},
      {Keyword::Record, ScriptType::record},   {Keyword::Row, ScriptType::row}};
  for (const auto &[word, type] : types)
    if (takeKeyword(word)) return type;
  return ScriptType::none;
}

void Compiler::failOnName(std::string_view message) const { fail(std::string(message) + token().text.str()); }

// ---- statements ----------------------------------------------------------------------------------------------

void Compiler::statement() {
  // A semicolon on its own is an empty statement.
  if (take(TokenKind::semicolon)) return;
  if (token().kind != TokenKind::name) fail("Illegal syntax");
  const Meaning here = meaning();
  // builtin() and statementOfDeclared() start with the name still as the current token, while
  // keyword() starts behind its keyword.
  switch (here.kind) {
  case skBuiltin: builtin(here.value, true); return;
  case skKeyword: next(); return keyword(static_cast<Keyword>(here.value));
  case skDeclared: return statementOfDeclared(Declared(declared_[here.value]));
  default: failOnName("Symbol in illegal context :");
  }
}

// A statement that begins with a variable is an assignment, one that begins with a procedure is a call. Inside a
// function, an assignment to its own name sets the result.
void Compiler::statementOfDeclared(const Declared &declared) {
  if (declared.procedure < 0) return assignment(declared.variable);
  const Procedure procedure = procedures_[declared.procedure];
  if (procedure.byName || procedure.result == ScriptType::none) {
    // A statement has no use for the result of an EXTERNAL function, so it must be dropped or it
    // would stay on the stack.
    if (call(declared.name, procedure) != ScriptType::none) writer_.op(Op::drop);
    return;
  }
  // The function's own body is still open while it is compiled, also from within inner blocks.
  // With two parameters at -2 and -1, the result is the variable at -3.
  for (const Construct &construct : open_)
    if (construct.number == declared.procedure) return assignment(procedure.resultVariable());
  failOnName("Symbol in illegal context :");
}

void Compiler::assignment(const Variable &target) {
  next();
  const bool isRecord = target.type == ScriptType::record || target.type == ScriptType::row;
  str255 field;
  if (isRecord) {
    if (token().kind != TokenKind::point) fail("Unkown type in Put_var"); // only fields of a record can be assigned
    // The lexer reads the field name directly while the point is the current token; next() then
    // moves on to the sign.
    field = lexer_.fieldName();
    next();
  }
  if (token().kind != TokenKind::sign || token().sign != Operator::assign) fail("Missing = in let statement");
  next();
  // Fields take their new value as a text, whatever they contain. The conversion works on the top
  // of the stack, so the expression has to be compiled first.
  convert(isRecord ? ScriptType::text : target.type, expression().type);
  writer_.op(isRecord ? Op::putField : Op::putVariable);
  writer_.byte(target.level);
  writer_.byte(target.place);
  if (isRecord) writer_.text(field);
  expect(TokenKind::semicolon, "; expected");
}

void Compiler::keyword(Keyword word) {
  switch (word) {
  // The code becomes: condition, jumpIfFalse to `otherwise`, first branch, jump to `end`,
  // `otherwise`, second branch, `end`. Without ELSE, the jump to `end` is left out and both labels
  // get the same position.
  case Keyword::Ifl: {
    Construct construct{Construct::condition, writer_.newLabel()};
    construct.otherwise = writer_.newLabel();
    condition();
    writer_.jump(Op::jumpIfFalse, construct.otherwise);
    // THEN may be left out, unlike DO after WHILE.
    takeKeyword(Keyword::Then);
    return open(construct);
  }
  case Keyword::Else: {
    const Construct &construct = innermost(Construct::condition);
    if (writer_.positionOf(construct.otherwise) >= 0) fail("Illegal IFL/WHILE construction"); // a second ELSE
    // This jump belongs to the first branch, so it must be written before `otherwise` is placed.
    // Otherwise a false condition would skip the second branch too.
    writer_.jump(Op::jump, construct.end);
    return writer_.place(construct.otherwise);
  }
  case Keyword::Endifl: {
    const Construct &construct = innermost(Construct::condition);
    if (writer_.positionOf(construct.otherwise) < 0) writer_.place(construct.otherwise);
    writer_.place(construct.end);
    // `construct` refers to the element that is removed here, so both labels have to be placed
    // before.
    open_.pop_back();
    return expect(TokenKind::semicolon, "; expected");
  }
  case Keyword::While: {
    const Construct construct{Construct::loop, writer_.newLabel(), writer_.newLabel()};
    // Placed before the condition is compiled, so that WEND jumps back to test it again.
    writer_.place(construct.again);
    condition();
    writer_.jump(Op::jumpIfFalse, construct.end);
    if (!takeKeyword(Keyword::Do)) fail("Expected DO");
    return open(construct);
  }
  case Keyword::Wend: {
    const Construct &construct = innermost(Construct::loop);
    writer_.jump(Op::jump, construct.again);
    writer_.place(construct.end);
    open_.pop_back();
    return expect(TokenKind::semicolon, "; expected");
  }
  case Keyword::Wquit: return leaveLoop();
  // The number of names is taken before openFrame() declares the block's variables, so END removes
  // exactly these.
  case Keyword::Begin: open({Construct::block, {}, {}, {}, declared_.size()}); return openFrame(0);
  case Keyword::End: return endBlock();
  case Keyword::Function:
  case Keyword::Procedure: return procedure(word, false);
  case Keyword::Export:
    // An exported procedure must stand outside all blocks: when another script calls it, the variables of such a block
    // do not exist.
    for (const Keyword kind : {Keyword::Function, Keyword::Procedure})
      if (level_ == 0 && takeKeyword(kind)) return procedure(kind, true);
    fail("Keyword in illegal context");
  case Keyword::Forward: return declaration(false);
  case Keyword::External: return declaration(true);
  case Keyword::Enum: return constants();
  default: fail("Keyword in illegal context");
  }
}

void Compiler::condition() { convert(ScriptType::boolean, expression().type); }

void Compiler::open(Construct construct) {
  if (open_.size() >= mostOpen) fail("Internal label stack overflow");
  open_.push_back(construct);
}

// Constructs must be closed in reverse order: ENDIFL fails while a WHILE or BEGIN inside the IFL
// is still open. The returned reference holds only until open_ changes.
Compiler::Construct &Compiler::innermost(Construct::Kind kind) {
  if (open_.empty())
    fail(kind == Construct::loop ? "WEND or WQUIT without preceding WHILE"
                                 : "ENDIFL or ELSE or ELSE_IFL without preceding IFL");
  if (open_.back().kind != kind) fail("Illegal IFL/WHILE construction");
  return open_.back();
}

// WQUIT leaves the innermost loop. First it removes the variables of the blocks inside this loop from the stack.
void Compiler::leaveLoop() {
  // The search stops at a procedure, so WQUIT cannot leave a loop that surrounds the procedure. An
  // IFL on the way needs no code, a block needs one closeFrame. open_ and level_ stay as they are,
  // because the statements behind WQUIT still belong to these blocks.
  for (std::size_t i = open_.size(); i-- > 0 && open_[i].kind != Construct::procedure;) {
    if (open_[i].kind == Construct::block) writer_.op(Op::closeFrame);
    if (open_[i].kind != Construct::loop) continue;
    writer_.jump(Op::jump, open_[i].end);
    return expect(TokenKind::semicolon, "; expected");
  }
  fail("Previous WHILE missing");
}

void Compiler::endBlock() {
  if (open_.empty()) fail("END without preceding BEGIN");
  const Construct construct = open_.back();
  const bool isProcedure = construct.kind == Construct::procedure;
  if (!isProcedure && construct.kind != Construct::block) fail("Illegal IFL/WHILE construction");
  open_.pop_back();
  // Removes the parameters and local variables. The name of a procedure stays, as it was declared
  // before `names` was taken.
  declared_.resize(construct.names);
  level_--;
  writer_.op(isProcedure ? Op::leave : Op::closeFrame);
  // Placed behind `leave`, so that the jump which procedure() wrote first skips the whole body.
  if (isProcedure) writer_.place(construct.end);
  expect(TokenKind::semicolon, "; expected");
}

// ---- procedures and functions --------------------------------------------------------------------------------

// The code of a procedure lies in the middle of the script's code. A jump to its end is written first, as the script
// must not run into the procedure.
void Compiler::procedure(Keyword word, bool exported) {
  Construct construct{Construct::procedure, writer_.newLabel()};
  writer_.jump(Op::jump, construct.end);

  // openFrame() raises level_ to this value when the body begins.
  Procedure procedure{.result = resultType(word), .level = level_ + 1};
  const std::string name = procedureName();
  std::vector<std::string> parameters;
  procedure.parameters = parameterTypes(&parameters);
  if (!isKeyword(Keyword::Begin)) fail("BEGIN expected");
  construct.number = addProcedure(name, procedure);
  // Taken from procedures_, not from the local variable: after a FORWARD, the label already exists
  // and calls may have jumps to it.
  const Label entry = procedures_[construct.number].entry;
  if (writer_.positionOf(entry) >= 0) fail("Illegal function name"); // defined twice
  writer_.place(entry);
  if (exported) code_.exports.push_back({signature(name, procedure), static_cast<std::uint16_t>(code_.bytes.size())});

  // Taken after addProcedure() and before the parameters are declared. So the body can call its
  // own procedure, and END removes the parameters but keeps the name.
  construct.names = declared_.size();
  open(construct);
  for (std::size_t i = 0; i < parameters.size(); i++) {
    // Three parameters get the places -3, -2 and -1.
    const int place = static_cast<int>(i) - static_cast<int>(parameters.size());
    declare({parameters[i], {static_cast<ScriptType>(procedure.parameters[i]), procedure.level, place}});
  }
  next(); // BEGIN
  openFrame(static_cast<int>(parameters.size()));
}

// FORWARD declares a procedure that is defined further down in this script. EXTERNAL declares one of another script.
void Compiler::declaration(bool byName) {
  const Keyword word = isKeyword(Keyword::Function) ? Keyword::Function : Keyword::Procedure;
  if (!takeKeyword(word)) fail("Keyword in illegal context");
  // Uses the same level as procedure() does, as addProcedure() compares it to match a definition
  // with its FORWARD.
  Procedure procedure{.result = resultType(word), .level = level_ + 1, .byName = byName};
  const std::string name = procedureName();
  procedure.parameters = parameterTypes(nullptr);
  addProcedure(name, procedure);
  expect(TokenKind::semicolon, "; expected");
}

ScriptType Compiler::resultType(Keyword word) {
  if (word != Keyword::Function) return ScriptType::none;
  const ScriptType type = takeType();
  if (type == ScriptType::record || type == ScriptType::row) fail("A function has no record or row as its result");
  return type;
}

std::string Compiler::procedureName() {
  if (token().kind != TokenKind::name) fail("Function name expected");
  const std::int16_t kind = meaning().kind;
  // A declared name may be used again, to define a FORWARD procedure or to hide an outer name.
  // Keywords, built-ins and constants cannot be redefined.
  if (kind != skNew && kind != skDeclared) fail("Illegal function name");
  std::string name = token().text.str();
  next();
  return name;
}

// Reads "(INTEGER count, STRING title)" in a definition, or "(INTEGER, STRING)" in a declaration.
std::string Compiler::parameterTypes(std::vector<std::string> *names) {
  std::string types;
  // A procedure without parameters is written without parentheses, as "()" fails for want of a
  // type.
  if (!take(TokenKind::open)) return types;
  do {
    const ScriptType type = takeType();
    if (type == ScriptType::none) fail("Missing ) 2");
    if (types.size() == mostParameters) fail("Too many parameters");
    types += static_cast<char>(type);
    if (names) names->push_back(variableName());
  } while (take(TokenKind::comma));
  expect(TokenKind::close, "Missing ) 2");
  return types;
}

// Returns the procedure's index in procedures_. If FORWARD has declared a procedure of this name at the same level,
// this is its definition. It must then have the same parameters and result, as calls may already be compiled.
int Compiler::addProcedure(const std::string &name, Procedure procedure) {
  for (std::size_t i = declared_.size(); i-- > 0;) {
    if (declared_[i].name != name) continue;
    const int number = declared_[i].procedure;
    // Only the innermost declaration of the name counts. If it is a variable or a procedure of
    // another level, a new procedure is added that hides it.
    if (number < 0 || procedures_[number].level != procedure.level) break;
    const Procedure &before = procedures_[number];
    if (before.parameters != procedure.parameters || before.result != procedure.result ||
        before.byName != procedure.byName)
      fail("Illegal function name");
    return number;
  }
  // The label exists from the declaration on, so calls can be compiled before the body is.
  procedure.entry = writer_.newLabel();
  procedures_.push_back(std::move(procedure));
  declare({name, {}, static_cast<int>(procedures_.size()) - 1});
  return static_cast<int>(procedures_.size()) - 1;
}

// The name by which a script module exports a procedure, such as "ADD 222": name, type of the result, types of the
// parameters (2 is INTEGER). So a call with other types does not find the procedure.
std::string Compiler::signature(const std::string &name, const Procedure &procedure) {
  std::string text = name + ' ' + static_cast<char>('0' + static_cast<int>(procedure.result));
  for (const char type : procedure.parameters) text += static_cast<char>('0' + type);
  // In the byte code, a name has a single length byte before it.
  if (text.size() > str255::capacity) fail("Too long name");
  return text;
}

// ---- variables and constants ---------------------------------------------------------------------------------

void Compiler::openFrame(int parameters) {
  // Blocks and procedures count alike: the 19th level is allowed, the 20th fails.
  if (++level_ > deepestLevel) fail("Too many blocks in each other");
  writer_.op(Op::openFrame);
  writer_.byte(level_);
  writer_.byte(parameters);
  localVariables();
}

// Reads declarations such as "INTEGER i, j; RECORD CustVc cust;" at the start of a block.
void Compiler::localVariables() {
  // newVariable has no operand for the place, so the instructions must come in the order of the
  // places. "INTEGER i, j; REAL x;" gives 0, 1 and 2.
  int place = 0;
  for (ScriptType type = takeType(); type != ScriptType::none; type = takeType()) {
    do {
      int number = 0;
      // The constant is read again for each name, so a list is written as "RECORD CustVc a, CustVc
      // b;".
      if (type == ScriptType::record || type == ScriptType::row) {
        const Meaning constant = token().kind == TokenKind::name ? meaning() : Meaning();
        if (constant.kind != skConstant) fail("Record fnr missing");
        number = constant.value;
        next();
      }
      declare({variableName(), {type, level_, place++}});
      writer_.op(Op::newVariable);
      writer_.byte(static_cast<int>(type));
      writer_.word(number);
    } while (take(TokenKind::comma));
    expect(TokenKind::semicolon, "; expected");
  }
}

std::string Compiler::variableName() {
  if (token().kind != TokenKind::name) fail("Variable name expected");
  const std::int16_t kind = meaning().kind;
  if (kind != skNew && kind != skDeclared) fail("Illegal as variable name");
  std::string name = token().text.str();
  next();
  return name;
}

void Compiler::declare(Declared declared) {
  // END frees the names of its block, so a script may declare more than 100 in total.
  if (declared_.size() >= mostNames) fail("Too many user symbols");
  declared_.push_back(std::move(declared));
}

// Reads a list of constants: "ENUM BEGIN Red, Green = 10, Blue END;" gives 0, 10 and 11.
void Compiler::constants() {
  if (!takeKeyword(Keyword::Begin)) fail("Expected BEGIN");
  // Each name gets the value before it plus 1, unless "=" sets another one.
  for (int value = 0; !takeKeyword(Keyword::End); value++) {
    if (token().kind == TokenKind::semicolon || token().kind == TokenKind::end) fail("Expected END");
    if (token().kind != TokenKind::name) fail("Strange token");
    // The name must also be new to symbols_, because the constants are stored there and outlive
    // this compiler.
    if (meaning().kind != skNew) fail("ENUM with known symbol");
    // Copied, as next() replaces the token.
    const str255 name = token().text;
    next();
    if (token().kind == TokenKind::sign && token().sign == Operator::assign) {
      next();
      const bool negative = token().kind == TokenKind::sign && token().sign == Operator::subtract;
      if (negative) next();
      if (token().kind != TokenKind::number || token().number > INT16_MAX) fail("ENUM = with illegal value");
      value = static_cast<int>(token().number) * (negative ? -1 : 1);
      next();
    }
    // Counting on can pass the limit too: after "Red = 32767", a plain "Blue" would be 32768 and
    // fails here.
    if (value > INT16_MAX) fail("ENUM = with illegal value");
    if (!symbols_.define(name, skConstant, value)) fail("Too many user symbols");
    // The comma is optional, and may also follow the last name.
    take(TokenKind::comma);
  }
  expect(TokenKind::semicolon, "; expected");
}
