#include "exchange/bank/records.h"

#include "core/date.h"
#include "core/services.h"
#include "definitions/needs.h"
#include "output/runs.h"
#include "output/writer.h"

#include <algorithm>
#include <cassert>

namespace bank {
namespace {

// Marks where a new file begins if an export writes several. The mark itself is not written.
constexpr std::string_view fileMark = "\f";

// A TAB or a line end in a name would shift all columns that follow.
std::string Printable(std::string_view text) {
  std::string printable(text);
  std::ranges::replace_if(
      printable, [](unsigned char character) { return character < ' '; }, ' ');
  return printable;
}

Contents Uncut(std::string_view text, bool toTheRight, char fill) {
  Contents contents(text);
  contents.toTheRight = toTheRight;
  contents.mayBeCut = false;
  contents.fill = fill;
  return contents;
}

std::string Replaced(std::string text, std::string_view letters, std::string_view by) {
  for (char &character : text)
    if (const std::size_t place = letters.find(character); place != letters.npos) character = by[place];
  return text;
}

} // namespace

Contents Whole(std::string_view text) { return Uncut(text, false, ' '); }
Contents WholeRight(std::string_view text) { return Uncut(text, true, ' '); }
Contents Zeros(std::string_view text) { return Uncut(text, true, '0'); }
Contents Zeros(std::int32_t number) { return Zeros(std::to_string(number)); }
Contents Cents(const m4val &amount) { return Zeros(AmountToCentsText(amount)); }

Contents ZerosBehind(Contents text) {
  text.fill = '0';
  return text;
}
Contents ToTheRight(Contents text) {
  text.toTheRight = true;
  return text;
}

void Records::add(std::size_t length, Columns columns) {
  lines_.emplace_back(length, ' ');
  fillIn(lines_.size() - 1, columns);
}
void Records::add(std::string_view line) { lines_.push_back(Printable(line)); }
void Records::add(const Records &more) {
  lines_.insert(lines_.end(), more.lines_.begin(), more.lines_.end());
  if (fit()) tooLong_ = more.tooLong_;
}
void Records::beginFile() { lines_.emplace_back(fileMark); }

void Records::fillIn(std::size_t record, Columns columns) {
  std::string &line = lines_[record];
  [[maybe_unused]] std::size_t next = 1;
  for (const auto &[position, width, contents] : columns) {
    assert(position >= next && position + width - 1 <= line.size());
    next = position + width;
    if (contents.text.size() > width && !contents.mayBeCut && fit()) tooLong_ = contents.text;
    std::string text = Printable(contents.text).substr(0, width);
    text.insert(contents.toTheRight ? 0 : text.size(), width - text.size(), contents.fill);
    line.replace(position - 1, width, text);
  }
}

void Records::change(std::string (*letters)(std::string_view)) {
  for (std::string &line : lines_) line = letters(line);
}

bool Records::write(const Form &form) const {
  int files = 0;
  for (const std::string &record : lines_) {
    if (PollUserBreak()) return false;
    if (record == fileMark) {
      if (++files > 1) RepNextFile(form.numberedFiles ? files : 0); // the first file was opened before the export began
      continue;
    }
    std::string_view rest = record;
    do {
      const std::string_view line = rest.substr(0, form.lineLength);
      rest.remove_prefix(line.size());
      RepFileField(line);
      if (form.endsLastLine || &record != &lines_.back()) RepEndFileLine();
    } while (!rest.empty());
  }
  return FinishExportFile();
}

// ---- values ---------------------------------------------------------------------------------------------------------

std::string Digits(std::string_view text) { return PStrDigitsOnly(text).str(); }
std::string Upper(std::string_view text) { return UpcasePStr(text).str(); }
std::string TodayYYMMDD() { return DateToYYMMDD(Today()).str(); }

std::string NowHHMM() {
  const std::tm now = desktop->machine.now();
  return PStrPadLeft(std::to_string(now.tm_hour * 100 + now.tm_min), '0', 4).str();
}

std::string PlainLetters(std::string_view text) {
  return Replaced(std::string(text), "\xC5\xC4\xE5\xE4\xD6\xF6", "AAAAOO");
}
std::string TelepayLetters(std::string_view text) {
  return Replaced(Upper(text), "\xC5\xC6\xD8\xE5\xE6\xF8", "[{|[{|");
}

} // namespace bank
