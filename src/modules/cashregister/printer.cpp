#include "modules/cashregister/printer.h"

#include "core/files.h"
#include "core/needs.h"
#include "definitions/fieldtypes.h"

#include <iterator>

namespace {

using namespace std::string_view_literals;

// The bytes of each command, for both types of printer. The first row is command 1.
constexpr struct {
  std::string_view type1, type6;
} commands[] = {
    {"\x1B\x42\x36\x4E", "\x04\x01\x42\x36\x4E\x17"},
    {"", "\x04\x01\x43\x31\x58\x17"},
    {"\x1B\x47", "\x1B\x53\x17"},
    {"\x02", "\x02"},
    {"\x05", "\x05"},
    {"\x03", "\x03"},
    {"\x1E", ""},
    {"\x1C", ""},
    {"", ""},
    {"\x27\x64", ""},
    {"\x1B\x50\x00"sv, ""},
    {"\x1B\x52\x35", "\x04\x01\x49\x35\x17"},
    {"\x1B\x40", ""},
};

} // namespace

void CashRegisterPrinterCommand(int command, int printerType) {
  if (command < 1 || command > std::ssize(commands)) return;
  const auto &[type1, type6] = commands[command - 1];
  if (printerType == 1 || type1 == type6)
    PrinterPortWrite(type1);
  else if (printerType == 6)
    PrinterPortWrite(type6);
}

int cashRegisterPrinterType = 6;

void WriteCashRegisterText(std::string_view text) { PrinterPortWrite(text); }

void CashRegisterInit() {
  for (const int command : {3, 9, 12}) CashRegisterPrinterCommand(command, 1);
  for (const int command : {3, 12, 2}) CashRegisterPrinterCommand(command, 6);
}

void CashRegisterTest(int step) {
  int &type = cashRegisterPrinterType;
  switch (step) {
  case 0: return WriteCashRegisterText("J\xD1ttebra testutskrift \n");
  case 1:
    type = type == 6 ? 1 : 6;
    CashRegisterPrinterCommand(3, type);
    return CashRegisterPrinterCommand(type == 6 ? 2 : 9, type);
  case 2: return CashRegisterPrinterCommand(8, type);
  case 3: return CashRegisterPrinterCommand(11, type);
  }
}

int ShowCashRegisterError(int code) {
  constexpr const char *reasons[] = {"Could not open the COM port!", "Could not build comm DCB!",
                                     "Could not Set the Commstate!"};
  ShowValueMessage("CashRegister error:" + std::string(code >= 1 && code <= 3 ? reasons[code - 1] : ""));
  return -1;
}
