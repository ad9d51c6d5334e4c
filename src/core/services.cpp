#include "core/services.h"

#include "core/needs.h"
#include "desk/charset.h"
#include "desk/paths.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <random>

desk::Desktop *desktop = nullptr;

// ---- messages and log ----------------------------------------------------------------------------------------------

void M4ErrorBox(std::string_view text) {
  if (desktop)
    desktop->dialogs.error(text);
  else
    std::cerr << desk::ToUtf8(text) << std::endl;
}

void M4ErrorLogged(std::string_view text) {
  M4Log(0, text);
  if (!desktop || !RunsAsServer()) M4ErrorBox(text);
}

desk::Answer M4AskYesNoCancel(std::string_view text) {
  return desktop ? desktop->dialogs.ask(text) : desk::Answer::cancel;
}

void M4Log(int textNumber, std::string_view text) {
  if (!desktop || IsSmallEdition()) return;
  const std::filesystem::path file = desk::ProgramFolder() / "ovrin.log";
  desk::MakePrivateFile(file);
  std::ofstream log(file, std::ios::binary | std::ios::app);
  if (!log) return;
  str255 entry;
  if (const str255 user = CurrentUserCode(); !user.empty()) entry += user.str() + ": ";
  if (textNumber > 0) entry += GetLangText(textNumber).str() + " ";
  std::string told(text); // peers tell names, which may have line ends
  std::ranges::replace_if(told, [](char each) { return each == '\r' || each == '\n'; }, ' ');
  entry += told;
  str255 line = DateTimeText();
  line += " ";
  line += entry;
  log << line.view() << "\r\n";
  log.close();
  ShowLogEntry(entry);
}

// ---- clock and chance ----------------------------------------------------------------------------------------------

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
