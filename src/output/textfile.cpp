#include "output/textfile.h"

#include "core/files.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "desk/charset.h"
#include "desk/paths.h"
#include "messages/BankFiles.h"
#include "messages/Common.h"
#include "messages/Program.h"
#include "output/needs.h"
#include "output/runs.h"

#include <fcntl.h>
#include <unistd.h>

TextFile outputFile;
bool convertFileCodes = false;

namespace {

constexpr std::size_t bufferSize = 1 << 16;
constexpr std::string_view lineEnd = "\r\n";

// Code page 437 from 128 on, in Unicode. Two characters are those of Denmark and Norway: the slashed o and O stand in
// place of the signs for cent and yen.
// clang-format off
constexpr char16_t pcCharacters[128] = {
    0x00C7, 0x00FC, 0x00E9, 0x00E2, 0x00E4, 0x00E0, 0x00E5, 0x00E7,
    0x00EA, 0x00EB, 0x00E8, 0x00EF, 0x00EE, 0x00EC, 0x00C4, 0x00C5,
    0x00C9, 0x00E6, 0x00C6, 0x00F4, 0x00F6, 0x00F2, 0x00FB, 0x00F9,
    0x00FF, 0x00D6, 0x00DC, 0x00F8, 0x00A3, 0x00D8, 0x20A7, 0x0192,
    0x00E1, 0x00ED, 0x00F3, 0x00FA, 0x00F1, 0x00D1, 0x00AA, 0x00BA,
    0x00BF, 0x2310, 0x00AC, 0x00BD, 0x00BC, 0x00A1, 0x00AB, 0x00BB,
    0x2591, 0x2592, 0x2593, 0x2502, 0x2524, 0x2561, 0x2562, 0x2556,
    0x2555, 0x2563, 0x2551, 0x2557, 0x255D, 0x255C, 0x255B, 0x2510,
    0x2514, 0x2534, 0x252C, 0x251C, 0x2500, 0x253C, 0x255E, 0x255F,
    0x255A, 0x2554, 0x2569, 0x2566, 0x2560, 0x2550, 0x256C, 0x2567,
    0x2568, 0x2564, 0x2565, 0x2559, 0x2558, 0x2552, 0x2553, 0x256B,
    0x256A, 0x2518, 0x250C, 0x2588, 0x2584, 0x258C, 0x2590, 0x2580,
    0x03B1, 0x00DF, 0x0393, 0x03C0, 0x03A3, 0x03C3, 0x00B5, 0x03C4,
    0x03A6, 0x0398, 0x03A9, 0x03B4, 0x221E, 0x03C6, 0x03B5, 0x2229,
    0x2261, 0x00B1, 0x2265, 0x2264, 0x2320, 0x2321, 0x00F7, 0x2248,
    0x00B0, 0x2219, 0x00B7, 0x221A, 0x207F, 0x00B2, 0x25A0, 0x00A0,
};
// clang-format on

// The plain letters for the accented Latin letters from U+00C0 on.
constexpr std::string_view plainLetters =
    "AAAAAAACEEEEIIIIDNOOOOO?OUUUUY?saaaaaaaceeeeiiiidnooooo?ouuuuy?yAaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGg"
    "GgGgHhHhIiIiIiIiIiIiJjKk?LlLlLlLlLlNnNnNn???OoOoOoOoRrRrRrSsSsSsSsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzs";

char PlainLetter(char16_t character) {
  const std::size_t place = character - 0xC0u;
  return place < plainLetters.size() ? plainLetters[place] : '?';
}

struct PcTables {
  desk::CharacterSet set;
  std::array<char, 128> toFile, fromFile;
};

// The tables that convert between code page 437 and the character set of the language.
const PcTables &PcTablesInForce() {
  static PcTables tables{};
  if (tables.set == desk::UsedCharacterSet()) return tables;
  tables.set = desk::UsedCharacterSet();
  for (int code = 0; code < 128; code++) {
    const char16_t here = desk::UnicodeOf(tables.set)[128 + code];
    const auto place = std::ranges::find(pcCharacters, here) - pcCharacters;
    tables.toFile[code] = place < 128 ? static_cast<char>(128 + place) : PlainLetter(here);
    tables.fromFile[code] =
        static_cast<char>(desk::FromUnicode(pcCharacters[code]).value_or(PlainLetter(pcCharacters[code])));
  }
  return tables;
}

std::filesystem::path Beside(std::filesystem::path place) { return place += ".part"; }

// Waits until the file is on the disk, before it replaces the last backup. Otherwise a power failure could destroy
// both.
bool ReachesTheDisk(const std::filesystem::path &file) {
  const int descriptor = ::open(file.c_str(), O_WRONLY | O_CLOEXEC);
  if (descriptor < 0) return false;
  const bool synced = fsync(descriptor) == 0;
  return ::close(descriptor) == 0 && synced;
}

// Starts to write a long file to the disk before it is complete. This shortens the wait in ReachesTheDisk, during which
// a server cannot answer its clients.
void SendToDisk(const std::filesystem::path &file) {
  const int descriptor = ::open(file.c_str(), O_WRONLY | O_CLOEXEC);
  if (descriptor < 0) return;
  sync_file_range(descriptor, 0, 0, SYNC_FILE_RANGE_WRITE);
  ::close(descriptor);
}

bool EndsAsBackup(const std::filesystem::path &file) {
  constexpr int enough = 32;
  std::ifstream content(file, std::ios::binary | std::ios::ate);
  content.seekg(std::max<std::streamoff>(content.tellg() - std::streamoff(enough), 0));
  const std::string end{std::istreambuf_iterator<char>(content), {}};
  return end.find("\n" + std::string(backupEnd) + "\t") != end.npos;
}

} // namespace

char ConvertToFileChar(char character) {
  return character & 0x80 ? PcTablesInForce().toFile[character & 0x7F] : character;
}
char ConvertFromFileChar(char character) {
  return character & 0x80 ? PcTablesInForce().fromFile[character & 0x7F] : character;
}

std::string_view CutAtControlChar(std::string_view text) {
  const auto endsField = [](char c) { return c == '\t' || c == '\n' || c == '\v' || c == '\r'; };
  return {text.begin(), std::ranges::find_if(text, endsField)};
}

bool TextFile::open(const std::filesystem::path &file) {
  close();
  finished_ = brokenOff_ = failed_ = dropsEmpty_ = keepsEarlier_ = false;
  partialBackup_.clear();
  isEmpty_ = true;
  return begin(file);
}

bool TextFile::openNext(const std::filesystem::path &file) {
  endLine();
  end();
  if (!begin(file)) failed_ = true;
  return !failed_;
}

bool TextFile::begin(const std::filesystem::path &file) {
  std::error_code error;
  const std::filesystem::path place = std::filesystem::weakly_canonical(file, error);
  // A plain file is written under another name in the same folder, and renamed when it is complete. Devices and pipes
  // are written directly: /dev/stdout may lead to a pipe that has no path.
  const bool isPlain = !std::filesystem::exists(file, error) || std::filesystem::is_regular_file(place, error);
  buffer_.clear();
  const std::filesystem::path written = isPlain ? Beside(place) : file;
  if (desk::IsDatabaseFile(place) || desk::IsDatabaseFile(written)) return false;
  const auto before = std::filesystem::status(place, error); // the new file keeps the permissions of the old one
  if (isPlain) {
    if (std::filesystem::is_regular_file(std::filesystem::symlink_status(written, error)))
      std::filesystem::remove(written, error); // left over if a power failure has interrupted an earlier export
    constexpr auto usual = std::filesystem::perms(0666);
    const auto ofNew = readers == userAndGroup ? desk::privateFile : usual;
    // If the new file replaces a read-only one, it is writable at first, so that it can be opened below.
    const auto ofReplaced = before.permissions() | std::filesystem::perms::owner_write;
    desk::MakeFile(written, std::filesystem::exists(before) ? ofReplaced : ofNew);
  }
  file_.open(written, std::ios::binary | std::ios::trunc);
  if (isOpen() && isPlain) {
    places_.push_back(place);
    if (std::filesystem::exists(before)) std::filesystem::permissions(written, before.permissions(), error);
  }
  return isOpen();
}

void TextFile::end() {
  flush();
  file_.close();
  if (!file_) failed_ = true;
  file_.clear();
}

void TextFile::write(std::string_view bytes) {
  buffer_ += bytes;
  if (buffer_.size() >= bufferSize && !flush()) userBreak = true;
}

bool TextFile::flush() {
  if (isOpen() && !failed_) failed_ = !file_.write(buffer_.data(), std::ssize(buffer_));
  constexpr std::size_t piece = 4 << 20;
  if (!places_.empty() && (unsent_ += buffer_.size()) >= piece) {
    SendToDisk(Beside(places_.back()));
    unsent_ = 0;
  }
  buffer_.clear();
  return !failed_;
}

void TextFile::text(std::string_view text) {
  isEmpty_ = false;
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

// The final name of a file. An incomplete backup, such as that of a damaged company, gets another name: the earlier
// backup may be complete, and must not be replaced.
std::filesystem::path TextFile::placeFor(const std::filesystem::path &file) {
  std::error_code error;
  if (!keepsEarlier_ || !std::filesystem::exists(file, error) || EndsAsBackup(Beside(file))) return file;
  partialBackup_ = file;
  return partialBackup_.replace_extension(".incomplete" + file.extension().string());
}

bool TextFile::close() {
  if (!isOpen() && places_.empty()) return true;
  end();
  const bool whole = finished_ && !brokenOff_ && !(isEmpty_ && dropsEmpty_);
  const auto places = std::exchange(places_, {});
  for (const auto &place : places)
    if (whole && !ReachesTheDisk(Beside(place))) failed_ = true;
  for (const auto &place : places) {
    std::error_code error;
    // The file was written under a temporary name. If it is complete, it gets its final name. If not, it is deleted.
    if (whole && !failed_) std::filesystem::rename(Beside(place), placeFor(place), error);
    if (error) failed_ = true;
    std::filesystem::remove(Beside(place), error);
  }
  return !failed_;
}

void OpenOutputFile(std::string_view name) {
  const std::filesystem::path file = desk::PathToWrite(name);
  if (outputFile.open(file)) return;
  userBreak = true;
  FailRun(desk::IsDatabaseFile(file) ? msg::FileIsDatabase : msg::CannotFindOrOpen, name);
}

// Opens a file for the bank's program. Its name contains `number` or, if `number` is 0, the time. If the name exists
// already, tries the next number, or waits for the next second.
void OpenOutboxFile(int number) {
  constexpr int lastNumber = 999;
  const auto isTaken = [](const std::filesystem::path &file) {
    std::error_code error;
    return std::filesystem::exists(file, error) || std::filesystem::exists(Beside(file), error);
  };
  for (; number <= lastNumber; number == 0 ? WaitNextSecond() : void(number++)) {
    const std::filesystem::path file = desktop->machine.localPath(BankOutboxFileName(number));
    if (isTaken(file)) continue;
    if (outputFile.isOpen() ? outputFile.openNext(file) : outputFile.open(file)) return;
    break;
  }
  userBreak = true;
  FailRun(msg::NoOutbox, BankOutboxFileName(std::min(number, lastNumber)));
}

void CloseOutputFile() {
  if (outputFile.close()) {
    if (const auto &file = outputFile.partialBackup(); !file.empty())
      FailRun(msg::BackupIsPartial, desk::FromUtf8(file.string()));
    return;
  }
  userBreak = true;
  FailRun(msg::FileIncomplete);
}
