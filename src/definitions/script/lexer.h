// Cuts a script into its words, signs, numbers and texts.
//
// The lexer never reads ahead: after some tokens, the compiler calls rawArgument or fieldName, which read the next
// characters as raw text instead of tokens.
#pragma once

#include "core/text.h"
#include "definitions/script/words.h"

#include <string>
#include <string_view>

enum class TokenKind {
  strange, // a character that cannot begin a token, such as $
  name,
  text,
  number, // also a character in single quotes: 'A' is 65
  sign,   // an operator, such as + or <=
  comma,
  colon,
  open,
  close,
  point,
  semicolon,
  end
};

struct Token {
  TokenKind kind = TokenKind::end;
  Operator sign = Operator::none;
  double number = 0;
  str255 text; // the content of a text, or a name (converted to capitals)
};

class Lexer {
public:
  // The source has to outlive the lexer. `file` is only used in messages about mistakes.
  Lexer(std::string_view source, std::string file) : source_(source), file_(std::move(file)) {}

  Token token; // the last token that was read
  void next(); // reads the next token, and skips comments and line ends before it

  // Both functions return the characters behind the current token, without quotes, up to the next "," or ")" or the end
  // of the line. The name of a field also ends at a blank or ";".
  str255 rawArgument() { return raw(",)"); }
  str255 fieldName() { return raw(" ;,)"); }

  const std::string &file() const { return file_; }
  int line() const { return line_; } // the line of the current token
  [[noreturn]] void fail(std::string_view message) const;

private:
  char here() const { return position_ < source_.size() ? source_[position_] : '\0'; }
  bool atLineEnd() const { return here() == '\n' || here() == '\r' || here() == '\0'; }
  bool take(char wanted);
  void skipBlanks(); // also skips comments and line ends
  void skipLineEnd();
  void readName();
  void readNumber();
  void readQuoted(char quote);
  str255 raw(std::string_view end);

  std::string_view source_;
  std::string file_;
  std::size_t position_ = 0, lineStart_ = 0;
  int line_ = 1;
};
