#include "exchange/text/reader.h"

#include "core/characters.h"
#include "desk/charset.h"

#include <algorithm>

namespace {

constexpr std::size_t pieceSize = 1 << 16;
constexpr std::size_t longestLine = 1 << 20; // of what is longer, the rest is left out

constexpr char endMark = '\x1A';                      // behind the text of files from DOS
constexpr std::string_view utf8Mark = "\xEF\xBB\xBF"; // before that of some editors

constexpr bool EndsLine(char character) { return character == '\r' || character == '\v'; }

} // namespace

bool ImportReader::open(const std::filesystem::path &file) {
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
  findLineEnds();
}

void ImportReader::openText(std::string_view text) {
  file_.close();
  begin(static_cast<std::int64_t>(text.size()));
  piece_ = text;
  loaded_ = size_;
  findLineEnds();
}

// People write files like MOTCP.INI with editors that end lines in their own way, and so do programs.
void ImportReader::findLineEnds() { lineFeeds_ = std::ranges::none_of(piece_, EndsLine); }

void ImportReader::begin(std::int64_t size) {
  piece_ = {};
  line_.clear();
  loaded_ = lineNumber_ = 0;
  size_ = size;
  next_ = 0;
  foreignCharacters = hasAllFields = lineFeeds_ = ended_ = foundText_ = false;
}

bool ImportReader::load() {
  if (!file_.is_open()) return false;
  file_.read(buffer_.data(), static_cast<std::streamsize>(buffer_.size()));
  piece_ = {buffer_.data(), static_cast<std::size_t>(file_.gcount())};
  loaded_ += file_.gcount();
  return !piece_.empty();
}

// Line feeds that stand beside the end of a line belong to it, others mean nothing.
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
    if (!EndsLine(character) && !lineFeeds_) continue;
    lineEnded_ = true;
    break;
  }
  while (!lineEnded_ && line_.ends_with(endMark)) line_.pop_back();
  ended_ = !lineEnded_ && line_.empty();
  foundText_ |= !line_.empty();
  lineNumber_++;
  return !ended_;
}

bool ImportReader::holdsData() const { return line_.find_first_not_of('\t') != std::string::npos; }

std::string_view ImportReader::field() {
  const std::size_t tab = std::min(line_.find('\t', next_), line_.size());
  std::string_view text = std::string_view(line_).substr(next_, tab - next_);
  if (text.size() > str255::capacity) {
    text = text.substr(0, str255::capacity); // the rest is the next field
    next_ += text.size();
  } else {
    next_ = std::min(tab + 1, line_.size());
  }
  if (!foreignCharacters || text.empty()) return text;
  converted_ = PStrTranslateWith(text, characters.fromForeign);
  return converted_;
}

std::string_view ImportReader::restOfLine() {
  const std::string_view rest = std::string_view(line_).substr(next_);
  next_ = line_.size();
  return rest;
}
