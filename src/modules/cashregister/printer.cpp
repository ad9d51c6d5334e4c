// The printers of cash registers, on the port that is open. They are told what to do by short sequences of bytes, which
// differ by their type, 1 or 6.
#include "core/files.h"
#include "core/needs.h"

#include <iterator>

namespace {

using namespace std::string_view_literals;

// From command 1 on.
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
