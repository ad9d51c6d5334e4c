#include "exchange/text/reader.h"

#include "core/characters.h"
#include "desk/charset.h"
#include "exchange/text/characters.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t pieceSize = 1 << 16;
constexpr std::size_t longestLine = 1 << 20; // characters; the rest of a longer line is cut off
constexpr std::size_t longestCell = 1 << 15; // characters in a cell of a spreadsheet

constexpr char endMark = '\x1A';                        // ends the text of files from DOS
constexpr std::string_view hole{"\0\0\0\0\0\0\0\0", 8}; // left by a damaged disk; a single zero byte may be valid
constexpr std::string_view utf8Mark = "\xEF\xBB\xBF";   // some editors begin a file with it

constexpr bool EndsLine(char character) { return character == '\r' || character == '\v'; }

} // namespace

bool ImportReader::open(const std::filesystem::path &file) {
  path_ = file;
  file_.close();
  file_.clear();
  name = desk::FromUtf8(file.filename().string());
  std::error_code error;
  const auto size = std::filesystem::is_regular_file(file, error) ? std::filesystem::file_size(file, error) : 0;
  file_.open(file, std::ios::binary);
  if (!file_ || error) return false;
  size_ = static_cast<std::int64_t>(size);
  buffer_.resize(pieceSize);
  beginFile();
  return true;
}

void ImportReader::restart() {
  file_.clear();
  file_.seekg(0);
  beginFile();
}

void ImportReader::beginFile() {
  begin(size_);
  load();
  if (piece_.starts_with(utf8Mark)) piece_.remove_prefix(utf8Mark.size());
  lineFeeds_ = true; // LF ends a line, as CR does
}

void ImportReader::openText(std::string_view text) {
  file_.close();
  begin(static_cast<std::int64_t>(text.size()));
  piece_ = text;
  loaded_ = size_;
  lineFeeds_ = std::ranges::none_of(piece_, EndsLine); // LF ends a line only if the text has no CR
}

void ImportReader::begin(std::int64_t size) {
  piece_ = {};
  line_.clear();
  linesWithHoles_.clear();
  loaded_ = lineNumber_ = 0;
  size_ = size;
  next_ = 0;
  foreignCharacters = hasAllFields = lineFeeds_ = afterReturn_ = fromOthers_ = ended_ = foundText_ = false;
  hasOpenLines_.reset();
  linesLackingLetters = NameList();
  doubtfulAmounts = {};
}

bool ImportReader::isUtf16() const { return IsUtf16(piece_); }

bool ImportReader::load() {
  if (!file_.is_open()) return false;
  file_.read(buffer_.data(), static_cast<std::streamsize>(buffer_.size()));
  piece_ = {buffer_.data(), static_cast<std::size_t>(file_.gcount())};
  loaded_ += file_.gcount();
  return !piece_.empty();
}

bool ImportReader::nextLine() {
  line_.clear();
  next_ = 0;
  lineEnded_ = false;
  if (ended_) return false;
  const auto mayEndLine = [](char character) { return EndsLine(character) || character == '\n'; };
  while (!piece_.empty() || load()) {
    const std::size_t end = std::ranges::find_if(piece_, mayEndLine) - piece_.begin();
    line_.append(piece_.substr(0, std::min(end, longestLine - line_.size())));
    if (end == piece_.size()) {
      piece_ = {};
      continue;
    }
    const char character = piece_[end];
    piece_.remove_prefix(end + 1);
    const bool belongsToReturn = std::exchange(afterReturn_, false) && line_.empty();
    if (character == '\n' && (!lineFeeds_ || belongsToReturn)) continue;
    if (character == '\n' && isInQuotedField()) {
      line_ += ' ';
      continue;
    }
    afterReturn_ = EndsLine(character);
    lineEnded_ = true;
    break;
  }
  while (!lineEnded_ && line_.ends_with(endMark)) line_.pop_back();
  ended_ = !lineEnded_ && line_.empty();
  foundText_ |= !line_.empty();
  lineNumber_++;
  if (line_.find(hole) != line_.npos) linesWithHoles_.push_back(lineNumber_);
  if (fromOthers_ && !foreignCharacters)
    if (auto own = FromUtf8Line(line_)) {
      line_ = std::move(own->text);
      if (own->lacksLetters) linesLackingLetters.add(lineNumber_);
    }
  return !ended_;
}

bool ImportReader::holdsData() const { return line_.find_first_not_of('\t') != std::string::npos; }

// ---- fields ---------------------------------------------------------------------------------------------------------

std::string_view ImportReader::field() {
  if (fromOthers_ && next_ < line_.size() && line_[next_] == '"')
    if (const auto text = quotedField()) return converted_ = *text;
  const std::size_t begin = next_, tab = std::min(line_.find('\t', next_), line_.size());
  std::string_view text = std::string_view(line_).substr(begin, tab - begin);
  next_ = std::min(tab + 1, line_.size());
  // Only 255 characters are returned. The next call returns the rest of the text, except in files that may come from
  // other programs: there, the rest is skipped.
  if (text.size() > str255::capacity) {
    text = text.substr(0, str255::capacity);
    if (!fromOthers_) next_ = begin + text.size();
  }
  if (!foreignCharacters || text.empty()) return text;
  converted_ = PStrTranslateWith(text, characters.fromForeign);
  return converted_;
}

// Reads a field in quotation marks. Returns nothing if the marks are part of the text.
std::optional<std::string> ImportReader::quotedField() {
  if (!hasOpenLines()) return {}; // this program wrote the file, and it uses no quotation marks
  std::string text;
  std::size_t at = next_ + 1;
  for (bool isClosed = false; !isClosed; at++) {
    if (at >= line_.size()) return {};
    isClosed = line_[at] == '"' && line_.substr(at + 1, 1) != "\"";
    if (isClosed) continue;
    at += line_[at] == '"';
    text += line_[at] == '\t' ? ' ' : line_[at];
  }
  if (at < line_.size() && line_[at] != '\t') return {};
  next_ = std::min(at + 1, line_.size());
  return text;
}

// Whether the file has lines with data that do not end in a TAB. Ovrin writes none, so such a file comes from another
// program. The first call reads the whole file.
bool ImportReader::hasOpenLines() {
  if (hasOpenLines_) return *hasOpenLines_;
  hasOpenLines_ = false;
  std::ifstream file(path_, std::ios::binary);
  std::vector<char> piece(pieceSize);
  char before = '\n';
  while (!*hasOpenLines_ && (file.read(piece.data(), pieceSize), file.gcount() > 0))
    for (const char character : std::string_view(piece.data(), static_cast<std::size_t>(file.gcount()))) {
      const bool endsLine = EndsLine(character) || character == '\n' || character == endMark;
      if (endsLine && before != '\t' && before != '\n') *hasOpenLines_ = true;
      before = endsLine ? '\n' : character;
    }
  if (before != '\t' && before != '\n') hasOpenLines_ = true;
  return *hasOpenLines_;
}

// Whether the line feed that was just read belongs to a quoted field and does not end the line.
bool ImportReader::isInQuotedField() {
  if (!fromOthers_ || line_.size() >= longestLine) return false;
  const std::string_view line = line_;
  const std::string_view last = line.substr(line.rfind('\t') + 1);
  // If the field is too long for a spreadsheet, its closing quotation mark is probably missing.
  if (!last.starts_with('"') || last.size() > longestCell) return false;
  return std::ranges::count(last, '"') % 2 == 1 && hasOpenLines();
}

void ImportReader::beginRecord() {
  unread.clear();
  row = -1;
  filled.clear();
  filledInRows.clear();
  lacksFields = false;
  days.clear();
}

ImportReader::Unread::Gravity ImportReader::Unread::gravity() const {
  if (!IsTextType(field->type) || field->isConverted()) return value;
  return field->type == ftCode || field->type == ftUpper ? code : name;
}

void ImportReader::noteUnread(const FieldDesc &field, std::string_view text) {
  const Unread noted{&field, text, row, lineNumber_};
  const auto isLess = [&](const Unread &other) { return other.gravity() < noted.gravity(); };
  unread.insert(std::ranges::find_if(unread, isLess), noted);
}

std::string_view ImportReader::restOfLine() {
  const std::string_view rest = std::string_view(line_).substr(next_);
  next_ = line_.size();
  return rest;
}
