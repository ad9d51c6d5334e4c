/*
 * Lets the user choose files, makes the paths of payment files and sends bytes to a printer port.
 * The dialogs pass their answers through Chosen, which reports an unusable name and then returns
 * the same empty result as a cancelled dialog. The printer functions share one record, so one port
 * is open at a time: OpenPrinterPort fills it, PrinterPortWrite depends on it and ClosePrinterPort
 * clears it.
 */
#include "core/files.h"

#include "core/needs.h"
#include "core/services.h"
#include "desk/paths.h"

#include <cstdio>
#include <fstream>

// ---- dialogs -------------------------------------------------------------------------------------------------------

namespace {

constexpr int cannotOpenText = 1546, foreignLettersText = 8900;

// Refuses a name for a new file if it has letters that the program's character set lacks. Existing files may have such
// names.
ChosenFile Chosen(const std::optional<std::string> &name) {
  if (!name) return {};
  const bool cannotBeMade = desk::HasForeignLetters(*name) && !desk::FileExists(desktop->machine.localPath(*name));
  // A name too long for str255 is refused with a message. If it also has foreign letters, the
  // message is about those.
  if (name->size() <= str255::capacity && !cannotBeMade) return ChosenFile(*name);
  M4ErrorBox(GetLangText(cannotBeMade ? foreignLettersText : cannotOpenText).str() + *name);
  return {};
}

} // namespace

ChosenFile ChooseDatabaseFile() {
  return Chosen(desktop->dialogs.openFile(
      {{"Alla filer (*.*)", "*.*"}, {"Ovrin(*.ODB)", "*.ODB"}, {"Ovrin Mac(*.)", "*."}}, 1, "ODB"));
}

ChosenFile ChooseFileOfType(std::string_view type) {
  if (type == "BMP") return Chosen(desktop->dialogs.openFile({{"Bitmaps (*.BMP)", "*.BMP"}}, 0, type));
  if (type == "SE")
    return Chosen(desktop->dialogs.openFile({{"All Files (*.*)", "*.*"}, {"SIE (*.SE)", "*.SE;*.SI;*.SIE"}}, 1, type));
  // "*." shows files without an extension: exported files have none unless the user typed one.
  return Chosen(desktop->dialogs.openFile(
      {{"All Files (*.*)", "*.*"}, {"Ovrin(*.TXT)", "*.;*.TXT"}, {"Ovrin Mac(*.)", "*."}}, 1, type));
}

ChosenFile ChooseSaveFile(std::string_view proposedName) {
  return Chosen(
      desktop->dialogs.saveFile({{"Alla filer (*.*)", "*.*"}, {"Ovrin export (*.TXT)", "*.;*.TXT"}}, 1, proposedName));
}

ChosenFile ChooseBmpFile() {
  constexpr std::size_t room = 20;
  const ChosenFile file = ChooseFileOfType("BMP");
  // A path of exactly 20 characters is still returned whole.
  return file && file->size() > room ? SplitPathName(*file).name : file;
}

// ---- files ---------------------------------------------------------------------------------------------------------

str255 BankOutboxFileName(int number) {
  // The programs of two banks fetch payment files from these folders. The file bank.ini can name others, one in each
  // line.
  std::string numbered = "C:\\HOIUPANK\\UNSENT\\", clocked = "C:\\MB\\OUT\\";
  // If bank.ini is missing, the first read fails and both folders keep their defaults.
  std::ifstream settings(desk::ProgramFolder() / "bank.ini");
  for (std::string *folder : {&numbered, &clocked}) {
    std::string line;
    if (!std::getline(settings, line)) break;
    // The first line is for numbered files, the second for the others. A blank line keeps the
    // default, so the second folder can be changed alone.
    if (const str255 set = PStrTrimRight(CLineToPStr(line)); !set.empty()) *folder = set.str();
    if (!folder->ends_with('\\') && !folder->ends_with('/')) *folder += '\\';
  }
  char name[40];
  // A copy that can be changed, because std::mktime writes to its argument.
  std::tm now = desktop->machine.now();
  // Today() runs in both cases and updates CurrentDate. Number 7 on 5 March 2026 gives
  // r260305.007; without a number, the name is the time in seconds, written in hexadecimal.
  if (const tLongDate today = Today(); number)
    std::snprintf(name, sizeof name, "r%02d%02d%02d.%.3s", today.year % 100, today.month, today.day,
                  PStrPadLeft(std::to_string(number), '0', 3).str().c_str());
  else
    std::snprintf(name, sizeof name, "%lX.EEP", static_cast<unsigned long>(std::mktime(&now)));
  return (number ? numbered : clocked) + name;
}

// ---- printer port --------------------------------------------------------------------------------------------------

namespace {

struct PrinterPort {
  int number = -1;
  str255 name;
  bool cashRegister = false;
} port;

} // namespace

bool OpenPrinterPort(std::string_view name, bool cashRegister) {
  // Has to come first: the next line overwrites the number that is needed to close the old port.
  ClosePrinterPort();
  // After a failure the negative number stays in the record, so writing returns false and closing
  // does nothing.
  port = {desktop->machine.openPort(name), name, cashRegister};
  return port.number >= 0;
}

bool PrinterPortWrite(std::string_view bytes) {
  return port.number >= 0 && desktop->machine.writePort(port.number, bytes);
}

void ClosePrinterPort() {
  if (port.number < 0) return;
  // Only names with a capital L at the start, such as LPT1, get these commands. They have to be
  // sent while the port is still open.
  if (port.cashRegister && port.name.view().starts_with('L')) {
    CashRegisterPrinterCommand(8, 1);
    CashRegisterPrinterCommand(11, 1);
  }
  desktop->machine.closePort(port.number);
  // Back to -1, so that closing again has no effect.
  port = {};
}
