// Texts: length-prefixed, in the character set of the language.
//
// A field of up to 60 characters is a Str<60>: one byte for the length, the characters, and zeros up to an even size,
// so that stored records can be compared byte by byte. Functions take a text as std::string_view, and return a new one
// as str255.
//
// Assigning a text that is too long cuts it off. Appending never cuts: a text that does not fit is not appended at all.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

template <std::size_t Capacity> class Str {
  static_assert(Capacity >= 1 && Capacity <= 255);

public:
  static constexpr std::size_t capacity = Capacity;

  constexpr Str() = default;
  constexpr Str(std::string_view text) { assign(text); }
  constexpr Str(const char *text) { assign(std::string_view(text)); }
  Str(const std::string &text) { assign(text); }
  template <std::size_t Other> explicit Str(const Str<Other> &text) { assign(text.view()); }
  template <std::size_t Other> Str &operator=(const Str<Other> &text) {
    assign(text.view());
    return *this;
  }

  constexpr std::string_view view() const { return {text_, std::min<std::size_t>(length_, Capacity)}; }
  constexpr operator std::string_view() const { return view(); }
  std::string str() const { return std::string(view()); }
  constexpr std::size_t size() const { return std::min<std::size_t>(length_, Capacity); }
  constexpr bool empty() const { return length_ == 0; }
  constexpr char operator[](std::size_t index) const { return text_[index]; } // index counts from 0
  constexpr char &operator[](std::size_t index) { return text_[index]; }
  void clear() { assign({}); }

  // If the text does not fit, returns false and appends nothing.
  constexpr bool append(std::string_view more) {
    if (size() + more.size() > Capacity) return false;
    std::copy(more.begin(), more.end(), text_ + size());
    length_ = static_cast<std::uint8_t>(size() + more.size());
    return true;
  }
  Str &operator+=(std::string_view more) {
    append(more);
    return *this;
  }
  Str &operator+=(char more) { return *this += std::string_view(&more, 1); }

  friend constexpr bool operator==(const Str &a, const Str &b) { return a.view() == b.view(); }
  friend constexpr bool operator==(const Str &a, std::string_view b) { return a.view() == b; }
  friend constexpr bool operator==(const Str &a, const char *b) { return a.view() == b; }

private:
  static constexpr std::size_t room = (Capacity + 2) / 2 * 2 - 1;

  constexpr void assign(std::string_view text) {
    const std::size_t length = std::min(text.size(), Capacity);
    std::copy_n(text.data(), length, text_);
    if constexpr (Capacity < 255) std::fill(text_ + length, text_ + room, '\0');
    length_ = static_cast<std::uint8_t>(length);
  }

  std::uint8_t length_ = 0;
  char text_[room] = {};
};

using str255 = Str<255>;

// ---- building -------------------------------------------------------------------------------------------

// Adds an item to a comma-separated list. Does nothing when the item is empty or the list would exceed `capacity`.
void PStrAppendItem(str255 &list, std::string_view item, std::size_t capacity);
str255 PStrPadLeft(std::string_view text, char fill, std::size_t width);
str255 PStrPadRight(std::string_view text, char fill, std::size_t width);
constexpr bool IsDigit(char character) { return character >= '0' && character <= '9'; }
str255 PStrDigitsOnly(std::string_view text);
str255 PStrRemoveSpaces(std::string_view text);
str255 PStrRemoveChar(std::string_view text, char unwanted);
str255 PStrTrimRight(std::string_view text);
str255 CLineToPStr(std::string_view text); // the text's first line, at most 254 characters
str255 UpcasePStr(std::string_view text);
struct PathParts {
  str255 name, folder;
};
// Splits at the last slash or backslash. Without one, `folder` is empty.
PathParts SplitPathName(std::string_view path);

// ---- comparing ------------------------------------------------------------------------------------------

int PStrCompareBytes(std::string_view a, std::string_view b);
// Compares in alphabetical order of the language: -1, 0 or 1. Letters that differ only in case are equal, and in some
// languages also letters that differ only in an accent.
int PStrCompare(std::string_view a, std::string_view b);
// Does the same as PStrCompare, but compares only the first size - 1 characters. The database compares the texts in its
// keys with this function: there, a text has `size` bytes, and the first one is its length.
int PStrCompareN(std::size_t size, std::string_view a, std::string_view b);
int PStrFindNoCase(std::string_view text, std::string_view pattern); // position of the match, from 1; 0: not found

// ---- reading texts piece by piece -------------------------------------------------------------------------

// Reads selection texts such as `100:199, 300`. Positions count from 1.
class TextReader {
public:
  explicit TextReader(std::string_view text, int position = 1) : text_(text), position_(std::max(position, 1)) {}

  int position() const { return position_; }
  bool atEnd() const { return position_ > static_cast<int>(text_.size()); }

  void skipSpaces();
  std::string_view token();       // reads up to a blank, "," ":" or ";"
  std::string_view tokenSigned(); // reads up to a blank, "," ":" ";" "+" or "-"
  std::string_view separators();  // reads a run of the characters "," ":" and ";"
  std::string_view digits();
  std::string_view nonDigits();
  std::string_view operators(); // reads a run of the characters * + , - . :
  std::string_view listItem();  // next item of a list that commas or points separate; empty at its end
  std::string_view rest();
  double number(); // reads the next token as a number

private:
  template <class Belongs> std::string_view run(Belongs belongs);

  std::string_view text_;
  int position_;
};

struct TextRange {
  std::string_view from, to;
};
struct IntRange {
  std::int32_t from, to;
};
// `100:200` is a range, `100:` has no end, `:200` no beginning, and `100` is only this value.
TextRange SplitRange(std::string_view selection);
// `100-200` or `100:200` is a range. In `100-` and `-200` the missing number is -1. A mistyped text selects nothing.
IntRange ParseIntRange(std::string_view selection);
// Whether a selection such as `3000:3999,4010` includes the code. Codes are compared as texts, not as numbers. An empty
// selection includes no code.
bool CodeInSelection(std::string_view code, std::string_view selection);
