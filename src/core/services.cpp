#include "core/services.h"

#include "core/needs.h"
#include "core/strangers.h"
#include "desk/charset.h"
#include "desk/paths.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <random>

desk::Desktop *desktop = nullptr;

// ---- messages and log ----------------------------------------------------------------------------------------------

bool M4ErrorBox(std::string_view text) {
  if (desktop) return desktop->dialogs.error(text);
  std::cerr << desk::ToUtf8(text) << std::endl;
  return true;
}

bool M4ErrorLogged(std::string_view text) {
  M4Log(0, text);
  return (desktop && RunsAsServer()) || M4ErrorBox(text);
}

void M4TellBox(std::string_view text) { desktop ? desktop->dialogs.tell(text) : void(M4ErrorBox(text)); }

desk::Answer M4AskYesNoCancel(std::string_view text, desk::Answer proposed) {
  return desktop ? desktop->dialogs.ask(text, proposed) : desk::Answer::cancel;
}

namespace {

// Number of the language text "More such events from callers who had not logged in:".
constexpr int moreStrangers = 7606;

// A log of this size is renamed to ovrin.old.log, which replaces the previous one, and a new log is started.
constexpr std::uintmax_t largestLog = 10 << 20;

// Lines are cut off after 255 characters.
void WriteToLog(std::string_view entry) {
  const std::filesystem::path file = desk::ProgramFolder() / "ovrin.log";
  std::error_code error;
  if (std::filesystem::file_size(file, error) >= largestLog && !error)
    std::filesystem::rename(file, desk::ProgramFolder() / "ovrin.old.log", error);
  desk::MakeFile(file);
  const str255 line = DateTimeText().str() + " " + std::string(entry);
  std::ofstream(file, std::ios::binary | std::ios::app) << line.view() << "\r\n";
}

// If clients that are not logged in cause 70 events in a minute, the log gets 50 lines about them, and then one line
// for the other 20.
struct {
  long until = 0;
  int written = 0, counted = 0;
} strangers;

void TellOfStrangers() {
  if (const int count = std::exchange(strangers.counted, 0))
    WriteToLog(GetLangText(moreStrangers).str() + " " + std::to_string(count));
}

str255 LogEntry(int textNumber, std::string_view text) {
  std::string entry;
  if (const str255 user = CurrentUserCode(); !user.empty()) entry += user.str() + ": ";
  if (textNumber > 0) entry += GetLangText(textNumber).str() + " ";
  // Keeps each log entry on one line.
  std::string told(text);
  std::ranges::replace_if(
      told, [](char each) { return each == '\r' || each == '\n'; }, ' ');
  return entry + told;
}

} // namespace

void M4Log(int textNumber, std::string_view text) {
  if (!desktop || IsSmallEdition()) return;
  const str255 entry = LogEntry(textNumber, text);
  TellOfStrangers();
  WriteToLog(entry);
  ShowLogEntry(entry);
}

void EndLogOfStrangers() {
  TellOfStrangers();
  strangers = {};
}

void M4LogStranger(int textNumber, std::string_view text) {
  constexpr int most = 50;
  constexpr long minute = 60000;
  if (!desktop || IsSmallEdition()) return;
  const long now = desktop->machine.milliseconds();
  if (now >= strangers.until) {
    TellOfStrangers();
    strangers = {.until = now + minute};
  }
  if (strangers.written++ < most) return M4Log(textNumber, text);
  strangers.counted++;
  ShowLogEntry(LogEntry(textNumber, text));
}

// ---- random numbers and waiting ------------------------------------------------------------------------------------

namespace {
std::mt19937 generator;
}

void M4SeedRandom() { generator.seed(static_cast<std::mt19937::result_type>(std::time(nullptr))); }

std::int32_t M4Random(std::int32_t low, std::int32_t high) {
  const std::int64_t drawn = (generator() >> 1) % 65535;
  return static_cast<std::int32_t>(low + (std::int64_t(high) - low) * drawn / 65536);
}

void M4WaitTicks(int milliseconds) { desktop->machine.sleep(milliseconds); }

void WaitNextSecond() {
  const int second = desktop->machine.now().tm_sec;
  while (desktop->machine.now().tm_sec == second) M4WaitTicks(10);
}

// ---- programs ------------------------------------------------------------------------------------------------------

void M4Exit(int code) {
  std::cout.flush();
  std::_Exit(code);
}

void StartLinkedProgram() {
  std::ifstream file(desk::ProgramFolder() / "link.ini", std::ios::binary);
  std::string line;
  int error = 0;
  if (!std::getline(file, line)) return;
  if (!desktop->machine.startProgram(CLineToPStr(line), error))
    M4ErrorLogged("Could not start external program. Error code = " + std::to_string(error));
}
