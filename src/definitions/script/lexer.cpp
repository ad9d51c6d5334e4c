/*
 * Cuts the source into tokens, one per call of next(), and throws a ScriptFault at a mistake.
 * next() skips blanks and comments and then chooses a reader by the first character; the result
 * goes into `token`, and position_ ends just behind it. raw() goes on from that same position, so
 * it has to be called before the following next(). Line ends are passed in skipLineEnd() alone,
 * which keeps line_ and lineStart_ right for messages.
 */
#include "definitions/script/lexer.h"

#include "definitions/script/fault.h"

#include <charconv>

namespace {

bool BeginsName(char c) {
  return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '\xD8' || c == '\xF8';
}

} // namespace

void Lexer::fail(std::string_view message) const {
  throw ScriptFault{std::string(message), file_, line_, CLineToPStr(source_.substr(lineStart_)).str()};
}

bool Lexer::take(char wanted) {
  if (here() != wanted) return false;
  position_++;
  return true;
}

void Lexer::skipLineEnd() {
  // CR LF counts as one line end, and so does a single CR or LF.
  if (take('\r'))
    take('\n');
  else
    position_++;
  line_++;
  lineStart_ = position_;
}

void Lexer::skipBlanks() {
  for (;;) {
    const std::string_view rest = source_.substr(position_);
    if (here() == ' ' || here() == '\t') {
      position_++;
    } else if (here() == '\n' || here() == '\r') {
      skipLineEnd();
    } else if (rest.starts_with("//")) {
      while (!atLineEnd()) position_++;
    } else if (rest.starts_with('#')) { // a comment up to "!" or the end of the line
      while (!atLineEnd() && here() != '!') position_++;
      // Code may follow the "!" on the same line: in "# note ! x" the next token is x.
      take('!');
    } else if (rest.starts_with("/*")) {
      position_ += 2;
      // An unclosed comment runs to the end of the source without a failure. Line ends inside are
      // still counted.
      while (here() && !source_.substr(position_).starts_with("*/")) {
        if (atLineEnd())
          skipLineEnd();
        else
          position_++;
      }
      if (here()) position_ += 2;
    } else {
      return;
    }
  }
}

void Lexer::next() {
  // Clears what the previous token left behind, so a reader sets only the members it needs.
  token = {};
  skipBlanks();
  const char c = here();
  if (c == '\0') return; // end of the source: `token` is TokenKind::end
  if (BeginsName(c)) return readName();
  if (IsDigit(c)) return readNumber();
  // Steps over the first character, so that take() can test for the second one of signs such as
  // "<=".
  position_++;

  const auto sign = [&](Operator sign) {
    token.kind = TokenKind::sign;
    token.sign = sign;
  };
  switch (c) {
  case '"':
  case '\'': return readQuoted(c);
  case '*': return sign(Operator::multiply);
  case '/': return sign(Operator::divide);
  case '-': return sign(Operator::subtract);
  case '&': return sign(Operator::join);
  case '+': return sign(take('=') ? Operator::addAssign : Operator::add);
  case '=': return sign(take('=') ? Operator::equal : Operator::assign);
  case '>': return sign(take('=') ? Operator::greaterEqual : Operator::greater);
  case '<': return sign(take('=') ? Operator::lessEqual : take('>') ? Operator::unequal : Operator::less);
  case '(': token.kind = TokenKind::open; return;
  case ')': token.kind = TokenKind::close; return;
  case ',': token.kind = TokenKind::comma; return;
  case '.': token.kind = TokenKind::point; return;
  case ':': token.kind = TokenKind::colon; return;
  case ';': token.kind = TokenKind::semicolon; return;
  default: token.kind = TokenKind::strange;
  }
}

void Lexer::readName() {
  const std::size_t begin = position_;
  while (BeginsName(here()) || IsDigit(here())) position_++;
  const std::string_view name = source_.substr(begin, position_ - begin);
  if (name.size() > str255::capacity) fail("Too long name");
  token.kind = TokenKind::name;
  // Capitals make names independent of how they are written in the script.
  token.text = UpcasePStr(name);
}

void Lexer::readNumber() {
  const std::size_t begin = position_;
  while (IsDigit(here())) position_++;
  if (take('.'))
    while (IsDigit(here())) position_++;
  const std::string_view digits = source_.substr(begin, position_ - begin);
  token.kind = TokenKind::number;
  if (std::from_chars(digits.begin(), digits.end(), token.number).ec != std::errc()) fail("Too large number");
}

// A quoted text also ends at the end of the line.
void Lexer::readQuoted(char quote) {
  str255 text;
  while (!atLineEnd()) {
    if (take(quote)) {
      // For "a""b" the first inner quote is skipped here and the second one is appended below,
      // which gives a"b.
      if (here() != quote) break; // two quotes stand for one
    } else if (take('\\') && atLineEnd()) {
      break;
    }
    // The character behind a backslash is appended without another test, so \" gives a quote and
    // does not end the text.
    if (!text.append(source_.substr(position_++, 1))) fail("Too long text");
  }
  if (quote == '"') {
    token.kind = TokenKind::text;
    token.text = text;
  } else {
    token.kind = TokenKind::number;
    // Only the first character counts, and it is signed: 'AB' gives 65, and a character with the
    // code 233 gives -23.
    token.number = text.empty() ? 0 : static_cast<signed char>(text[0]);
  }
}

str255 Lexer::raw(std::string_view end) {
  while (here() == ' ' || here() == '\t') position_++;
  str255 text;
  // Quotes are dropped but protect nothing: a "," between them still ends the text. The character
  // that ends it stays unread for next().
  for (; !atLineEnd() && end.find(here()) == end.npos; position_++)
    if (here() != '"' && !text.append(source_.substr(position_, 1))) fail("Too long text");
  return text;
}
