#include "exchange/sie/lines.h"

#include "exchange/text/fixedwidth.h"
#include "output/textfile.h"
#include "output/writer.h"

// ---- writing ----------------------------------------------------------------------------------------------------------

static std::string WithPoint(const m4val &value, std::size_t decimals) {
  const m4val rounded = M4ValRound(value + 0, static_cast<int>(decimals));
  std::string text = PStrDigitsOnly(M4ValToText(rounded, static_cast<int>(decimals))).str();
  text.insert(text.size() - decimals, ".");
  return rounded < 0 ? "-" + text : text;
}

SieLine &SieLine::indented() {
  line_.insert(0, "\t");
  return *this;
}

// An empty value is written as "". Otherwise the next value would be read in its place.
SieLine &SieLine::word(std::string_view text) {
  line_ += text.empty() ? "\"\"" : text;
  line_ += '\t';
  return *this;
}

SieLine &SieLine::text(std::string_view text, std::size_t most) {
  line_ += '"';
  for (const char character : CutAtControlChar(text).substr(0, most)) {
    if (character == '"') line_ += '\\';
    line_ += character;
  }
  if (line_.back() == '\\') line_ += ' '; // otherwise the closing quote would look like a quote within the text (\")
  line_ += "\"\t";
  return *this;
}

SieLine &SieLine::date(const tLongDate &date) { return word(DateToYYYYMMDD(date)); }
SieLine &SieLine::amount(const m4val &amount) { return word(WithPoint(amount, 2)); }
SieLine &SieLine::quantity(const m4val &quantity) {
  std::string text = WithPoint(quantity, 3);
  if (text.back() == '0') text.pop_back();
  return word(text);
}

void SieLine::write() const {
  RepFileField(line_);
  RepEndFileLine();
}

// ---- reading ----------------------------------------------------------------------------------------------------------

static bool IsBlank(char character) { return static_cast<unsigned char>(character) <= ' '; }

void SieValues::skipBlanks() {
  while (!rest_.empty() && IsBlank(rest_.front())) rest_.remove_prefix(1);
}

// Returns the position of the quote that ends the text at the beginning of rest_, or the end of the line if there is
// none.
std::size_t SieValues::closingQuote() const {
  std::size_t afterBackslash = 0;
  for (std::size_t at = 1; at < rest_.size(); at++) {
    if (rest_[at] != '"') continue;
    const bool endsValue = at + 1 == rest_.size() || IsBlank(rest_[at + 1]) || rest_[at + 1] == '}';
    // Usually, \" is a quote within the text. But it can also be the end of a text such as "C:\Books\".
    if (rest_[at - 1] == '\\') {
      if (endsValue) afterBackslash = at;
      continue;
    }
    const bool opensNext = afterBackslash && !endsValue;
    if (opensNext) return afterBackslash;
    if (endsValue || rest_[at + 1] != '"') return at;
    at++; // "" is one quote within the text
  }
  return afterBackslash ? afterBackslash : rest_.size();
}

std::string SieValues::text() {
  std::string text;
  std::size_t end = 0;
  if (rest_.starts_with('"')) {
    end = closingQuote();
    for (std::size_t at = 1; at < end; at++) {
      const bool marksQuote = (rest_[at] == '\\' || rest_[at] == '"') && at + 1 < end && rest_[at + 1] == '"';
      at += marksQuote;
      text += IsBlank(rest_[at]) ? ' ' : rest_[at];
    }
    text.erase(text.find_last_not_of(' ') + 1);
    end++;
  } else {
    while (end < rest_.size() && !IsBlank(rest_[end])) text += rest_[end++];
  }
  rest_.remove_prefix(std::min(end, rest_.size()));
  skipBlanks();
  return text;
}

tLongDate SieValues::date() { return ParseYYYYMMDD(text()); }

std::optional<int> SieValues::year() {
  const std::string index = text();
  const bool isEarlier = index.starts_with('-');
  const auto number = ParseDigits(std::string_view(index).substr(isEarlier));
  return number && isEarlier ? -*number : number;
}

std::optional<m4val> SieValues::amount() {
  std::string number = text();
  if (number.starts_with('+')) number.erase(0, 1);
  std::ranges::replace(number, ',', '.');
  const bool isNumber = number.find_first_not_of("0123456789.", number.starts_with('-')) == number.npos &&
                        std::ranges::count(number, '.') <= 1;
  const m4val amount = isNumber ? m4val(number) : m4val::blank();
  if (amount.isBlank()) return {};
  return M4ValRound(amount, 2);
}

std::vector<std::string> SieValues::list() {
  std::vector<std::string> values;
  if (!rest_.starts_with('{')) return values;
  rest_.remove_prefix(1);
  for (skipBlanks(); !rest_.empty() && rest_.front() != '}'; skipBlanks()) {
    if (rest_.front() == '"') {
      values.push_back(text());
      continue;
    }
    const std::size_t end = std::ranges::find_if(rest_, [](char c) { return IsBlank(c) || c == '}'; }) - rest_.begin();
    values.emplace_back(rest_.substr(0, end));
    rest_.remove_prefix(end);
  }
  rest_.remove_prefix(!rest_.empty());
  skipBlanks();
  return values;
}

// ---- names of vouchers --------------------------------------------------------------------------------------------------

// Whether the text is the name of a voucher, such as "A 17": it ends with a digit. An export writes this name in
// brackets after the text of the voucher.
static bool IsVoucherName(std::string_view name) {
  return !name.empty() && name.find_first_of("[]") == name.npos && IsDigit(name.back());
}

std::string WithVoucherName(std::string_view text, std::string_view name) {
  std::string all(text);
  if (IsVoucherName(name)) all += (text.empty() ? "[" : " [") + std::string(name) + "]";
  return all;
}

std::string TakeVoucherName(std::string &text) {
  const std::size_t begin = text.ends_with(']') ? text.rfind('[') : text.npos;
  if (begin == text.npos) return {};
  const std::string name = text.substr(begin + 1, text.size() - begin - 2);
  if (!IsVoucherName(name)) return {};
  text.erase(text.find_last_not_of(' ', begin ? begin - 1 : 0) + 1);
  if (begin == 0) text.clear();
  return name;
}
