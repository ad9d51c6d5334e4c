#include "output/textfile.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "desk/paths.h"
#include "messages.h"
#include "output/needs.h"
#include "output/runs.h"

#include <fcntl.h>
#include <unistd.h>

TextFile outputFile;
bool convertFileCodes = false;

namespace {

constexpr std::size_t bufferSize = 1 << 16;
constexpr std::string_view lineEnd = "\r\n";

constexpr struct {
  char here, inFile;
} letters[] = {{'\x94', '\xD1'}, {'\xC2', '\xDC'}, {'\x89', '\xE8'},
               {'\x9F', '\xE9'}, {'\x96', '\xEE'}, {'\xF7', '\xF4'}};

// Before it takes the place of the last backup: a pulled plug would otherwise leave neither.
bool ReachesTheDisk(const std::filesystem::path &file) {
  const int descriptor = ::open(file.c_str(), O_WRONLY | O_CLOEXEC);
  if (descriptor < 0) return false;
  const bool synced = fsync(descriptor) == 0;
  return ::close(descriptor) == 0 && synced;
}

} // namespace

char ConvertToFileChar(char character) {
  for (const auto &letter : letters)
    if (character == letter.here) return letter.inFile;
  return character;
}
char ConvertFromFileChar(char character) {
  for (const auto &letter : letters)
    if (character == letter.inFile) return letter.here;
  return character;
}

std::string_view CutAtControlChar(std::string_view text) {
  const auto endsField = [](char c) { return c == '\t' || c == '\n' || c == '\v' || c == '\r'; };
  return {text.begin(), std::ranges::find_if(text, endsField)};
}

bool TextFile::open(const std::filesystem::path &file) {
  close();
  std::error_code error;
  place_ = std::filesystem::weakly_canonical(file, error);
  // A device is written to as it is: nothing can take its place.
  const bool isPlain = !std::filesystem::exists(place_, error) || std::filesystem::is_regular_file(place_, error);
  written_ = place_;
  if (isPlain) written_ += ".part";
  finished_ = brokenOff_ = failed_ = false;
  buffer_.clear();
  if (!desk::IsDatabaseFile(place_) && !desk::IsDatabaseFile(written_))
    file_.open(written_, std::ios::binary | std::ios::trunc);
  return isOpen();
}

void TextFile::write(std::string_view bytes) {
  buffer_ += bytes;
  if (buffer_.size() >= bufferSize && !flush()) userBreak = true;
}

bool TextFile::flush() {
  if (isOpen() && !failed_) failed_ = !file_.write(buffer_.data(), std::ssize(buffer_));
  buffer_.clear();
  return !failed_;
}

void TextFile::text(std::string_view text) {
  if (!convertFileCodes) return write(text);
  std::string converted(text);
  for (char &character : converted) character = ConvertToFileChar(character);
  write(converted);
}
void TextFile::field(std::string_view text) {
  this->text(CutAtControlChar(text));
  buffer_ += '\t';
}
void TextFile::endLine() { write(lineEnd); }

void TextFile::finish(bool whole) {
  endLine();
  finished_ = true;
  if (!whole) brokenOff_ = true;
}

bool TextFile::close() {
  if (!isOpen()) return true;
  flush();
  file_.close();
  if (!file_) failed_ = true;
  file_.clear();
  if (written_ == place_) return !failed_;
  std::error_code error;
  const bool whole = finished_ && !brokenOff_;
  if (whole && !ReachesTheDisk(written_)) failed_ = true;
  if (whole && !failed_) std::filesystem::rename(written_, place_, error);
  if (error) failed_ = true;
  std::filesystem::remove(written_, error); // nothing is there when it has moved
  return !failed_;
}

void OpenOutputFile(std::string_view name) {
  const std::filesystem::path file = desktop->machine.localPath(name);
  if (outputFile.open(file)) return;
  userBreak = true;
  FailRun(desk::IsDatabaseFile(file) ? msg::FileIsDatabase : msg::CannotFindOrOpen, name);
}

void CloseOutputFile() {
  if (outputFile.close()) return;
  userBreak = true;
  FailRun(msg::FileIncomplete);
}
